/*
 * Reads the values of a detector into a separate image, so that a test can compare them with what
 * the model holds. Read walks the command table, has the assembler build each request, hands it
 * directly to the detector and lets the assembler spread the answer over the image. The set at the
 * end lists parameters for which a comparison has to expect differences.
 */
#pragma once

#include <set>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DtmSpecific/CommandTable.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/ParameterIds.h"
#include "frame/IHartDevice.h"

namespace dtm {

// For the tests that hold the model against the detector itself.

// What the detector holds, asked without the model and its link.
class Truth {
 public:
  explicit Truth(IHartDevice& detector) : detector_(detector) {
    // The assembler is given only parameters_, so the image has to be registered there for the
    // answers to reach it.
    parameters_.AddVirtualMemory(image_, kOnlineImage);
    DefineStandardHartParameters(image_, nullptr);
    DefineParameters(GetDetectorDescription().parameters, image_, nullptr);
  }

  // Returns the same image each time, so a reference kept from an earlier call shows the newer
  // values after the next one.
  const CVirtualMemory& Read() {
    for (const auto& transaction : GetDetectorCommands().GetTable().transactions) {
      CCommandIdentifier command{transaction.command, transaction.number};
      if (transaction.use == TransactionDefinition::Use::kReadsSelected) {
        // These commands have to be told what to read. The codes 0 and 1 name the two sensors, so
        // one request covers both.
        command.values = {{ids::device_variable_code_1, {0}}, {ids::device_variable_code_2, {1}}};
      } else if (transaction.use != TransactionDefinition::Use::kReads) {
        // Whatever does not read is left out, so that taking the values does not write to the
        // detector.
        continue;
      }
      const auto request = assembler_.AssembleRequest(command);
      assembler_.DisassembleResponse(command, request, detector_.Exchange(transaction.command, request)->data);
    }
    return image_;
  }

 private:
  // Only a reference is kept, so the detector has to outlive this object.
  IHartDevice& detector_;
  CCommonServices services_;
  CVirtualMemory image_{services_, u"OnlineParameters", true};
  CParameters parameters_;
  // Members are built from top to bottom: image_ needs services_, and the assembler needs
  // parameters_. Their order has to stay as it is.
  CCommandAssembler assembler_{GetDetectorCommands(), parameters_};
};

// What changes without being written: with the time, with the gas, or with a setting.
inline const std::set<ParameterId> kMoving = {ids::VAR_sensorValue_1,
                                              ids::VAR_sensorValue_2,
                                              ids::VAR_rtcDate,
                                              ids::VAR_rtcHours,
                                              ids::VAR_rtcMinutes,
                                              ids::VAR_rtcSeconds,
                                              ids::VAR_minValue_1,
                                              ids::VAR_maxValue_1,
                                              ids::VAR_avgValue_1,
                                              ids::VAR_minValue_2,
                                              ids::VAR_maxValue_2,
                                              ids::VAR_avgValue_2,
                                              ids::VAR_logCounts_alarm,
                                              ids::VAR_logCounts_warning,
                                              ids::VAR_logIndex,
                                              ids::VAR_logType,
                                              ids::VAR_logDate,
                                              ids::VAR_logHour,
                                              ids::VAR_logMinute,
                                              ids::VAR_logSecond,
                                              ids::VAR_logCause,
                                              ids::VAR_logTimeStamp,
                                              ids::VAR_relayStatus,
                                              ids::VAR_analogOut_1,
                                              ids::VAR_analogOut_2,
                                              ids::loopCurrent,
                                              ids::percentRange,
                                              ids::upperRange_value,
                                              ids::config_change_counter,
                                              ids::device_specific_status_0,
                                              ids::extended_fld_device_status,
                                              ids::device_status,
                                              ids::VAR_sensorNumber,
                                              ids::VAR_setpointType};

}  // namespace dtm
