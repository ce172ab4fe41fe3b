/*
 * Two of these methods send a command, and the other two only show a page. The first two say
 * beforehand what stays in doubt when the user cancels or no answer comes, and send after that.
 * The pages about automatic control stand around other methods, which name the second one as their
 * abort method.
 */
#include "DeviceModel/methods/MethodRun.h"
#include "DtmSpecific/CommandTable.h"
#include "DtmSpecific/methods/Methods.h"
#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

void AcknowledgeAlarms(CMethodRun& run) {
  constexpr std::int32_t kAcknowledge = 139;
  run.AddAbortMethod(kReturnToNormal);
  run.Delay(std::chrono::seconds(2), run.GetText(u"METHOD_Alarm_Acknowledge_1"));
  run.SetDoubt(Translate(u"METHOD_ALARMS_MAY_BE_ACKNOWLEDGED"));
  // The first answer is kept for RepeatWhileBusy, which sends the command again only while the
  // detector is busy.
  const auto result = run.Send({kAcknowledge, 0});
  run.SetValue(u"retry", 1);
  run.Delay(std::chrono::seconds(2), run.GetText(u"METHOD_Alarm_Acknowledge_2"));
  run.RepeatWhileBusy({kAcknowledge, 0}, result);
  run.Conclude(run.GetText(u"METHOD_Alarm_Acknowledge_3"));
}

void SetAction(CMethodRun& run) {
  const ParameterId action = run.GetSubject();
  const auto label = Translate(run.GetImage()->GetPrimitiveParameter(action).GetLabel());
  auto write = GetDetectorCommandSelector().GetCommandIdentifierForParameterWrite(action);
  write.values = {{action, run.Enter(label, action)}};
  run.SetDoubt(FormatText(Translate(u"METHOD_ACTION_MAY_BE_SET"), label));
  run.Demand(write);
}

void AskForManualControl(CMethodRun& run) { run.Acknowledge(run.GetText(u"remove_from_auto_befor_send")); }

void AllowAutomaticControl(CMethodRun& run) { run.Acknowledge(run.GetText(u"loop_may_be_returned_to_auto")); }

}  // namespace dtm
