#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

#include "foundation/ControlContract.h"
#include "foundation/documents/FdtEnumerations.h"
#include "gui/Icons.h"
#include "ui/base/FdtControl.h"

class QLabel;
class QProgressBar;
class QWidget;

namespace dtm {

// What the user works on: the device, or the stored data set.
enum class DataSource : std::uint8_t { kDataSet, kDataSetLocked, kDevice, kDeviceLocked, kBoth, kBothLocked };

// The line at the bottom: the connection to the device, what the user works on, the state of the values, the user, how
// far a transfer is, and a text.
class CStatusArea {
 public:
  static constexpr int kHeight = 24;

  CStatusArea(QWidget* parent, const CTextProvider& texts);
  ~CStatusArea();

  QWidget* GetWidget() const { return widget_.get(); }

  // SetConnection and SetUserLevel take the texts of the DTM's state document. An unknown connection counts as none.
  void SetConnection(std::u16string_view state);
  void SetUserLevel(std::u16string_view level);
  // Shows a sign while the stored values are not the device's.
  void SetDataSetState(DataSetState state);
  // Hides this sign for good, where it tells the user nothing.
  void HideDataSetState();
  // Each call with true changes the picture, so that it moves with the answers of the device.
  void SetCommunicating(bool is_communicating);
  void SetDataSource(DataSource source);
  void SetDirectMode(bool is_direct);
  // The diagnosis shows only while the device is connected.
  void SetDiagnosis(Diagnosis diagnosis);
  // Runs when the user clicks the sign of the diagnosis.
  void SetDiagnosisAction(std::function<void(Diagnosis)> action);
  // Shows the gravest state of the values.
  void SetValueState(DisplayState state);
  void SetText(std::u16string_view text);
  // The warning stands in place of the text, until the warning is empty again.
  void SetWarning(std::u16string_view warning);
  // The lasting text shows whenever there is no other text.
  void SetLastingText(std::u16string_view text);

  void ShowProgress(bool is_shown);
  // The position is in percent, unless SetProgressRange has set another range.
  void SetProgress(int position);
  void MoveProgress(int distance);
  void SetProgressRange(int begin, int end);

 private:
  // From left to right.
  enum Pane {
    kConnection,
    kActivity,
    kSource,
    kDifference,
    kValues,
    kMode,
    kDiagnosis,
    kUser,
    kProgress,
    kText,
    kCount
  };
  struct Parts {
    QLabel* icon;
    QLabel* text;
  };
  class Line;

  void Show(Pane pane, Icon icon, UIText text);
  // Shows the icon alone, with the text as its tooltip.
  void ShowIcon(Pane pane, Icon icon, UIText text);
  void Clear(Pane pane);
  void ShowText();
  // While the text does not fit, the panes that matter less make room for it.
  void FitPanes();
  void ShowDiagnosis();

  const CTextProvider& texts_;
  const std::unique_ptr<QWidget> widget_;
  std::array<Parts, kCount> panes_;
  QProgressBar* progress_;
  bool is_connected_ = false;
  bool shows_data_set_state_ = true;
  Diagnosis diagnosis_ = Diagnosis::kNone;
  std::function<void(Diagnosis)> diagnosis_action_;
  bool is_second_picture_ = false;
  std::u16string text_;
  std::u16string warning_;
  std::u16string lasting_text_;
};

}  // namespace dtm
