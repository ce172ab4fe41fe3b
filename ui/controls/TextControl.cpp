#include "ui/controls/TextControl.h"

#include <QApplication>
#include <QClipboard>
#include <QDropEvent>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QPainter>
#include <QSignalBlocker>
#include <QStyleOption>
#include <QValidator>
#include <algorithm>
#include <utility>

#include "foundation/text/Conversions.h"
#include "gui/Text.h"
#include "platform/Format.h"
#include "ui/base/Choice.h"

namespace dtm {

namespace {

// Nothing that is typed is left out, since the remaining text may look like another name. But a user who pastes a line
// does not mean the end of that line.
class Typing : public QValidator {
 public:
  Typing(QObject* parent, bool makes_capitals) : QValidator(parent), makes_capitals_(makes_capitals) {}

  // Makes of a text what stands in the field.
  void fixup(QString& text) const override {
    while (text.endsWith('\n') || text.endsWith('\r')) text.chop(1);
    if (!makes_capitals_) return;
    for (auto& letter : text) letter = letter.toUpper();
  }

 private:
  // For what comes from the field's menu or a screen reader. Qt can't take back what it changes here.
  State validate(QString& text, int& cursor) const override {
    auto before = text.first(cursor);
    fixup(before);
    text.replace(0, std::exchange(cursor, before.size()), before);
    return Acceptable;
  }

  const bool makes_capitals_;
};

ControlSettings Locked(ControlSettings settings) {
  settings.is_enabled = false;
  return settings;
}

constexpr int kFrame = 6;

int GetFieldWidth(const ControlSettings& settings, const QFont& font) {
  const int width = settings.width > 0 ? settings.width : 150;
  const int needed = settings.fits_text ? settings.text_length * GetTextWidth(u"W", font) + kFrame : 0;
  return std::max(width, needed);
}

}  // namespace

class CTextControl::Field : public QLineEdit {
 public:
  Field(QWidget* parent, CTextControl& control) : QLineEdit(parent), control_(control) {}

 private:
  // The user may go on with what he types, wherever the field stands. A field for a long text can be wider than the
  // view, and its beginning is no other number.
  void paintEvent(QPaintEvent* event) override {
    if (hasFocus() || control_.settings_.fits_text || control_.ShowsWhole()) return QLineEdit::paintEvent(event);
    QStyleOptionFrame frame;
    initStyleOption(&frame);
    QPainter painter(this);
    style()->drawPrimitive(QStyle::PE_PanelLineEdit, &frame, &painter, this);
  }
  void keyPressEvent(QKeyEvent* event) override {
    constexpr auto kAltGr = Qt::ControlModifier | Qt::AltModifier;  // on some systems
    const auto with = event->modifiers() & (kAltGr | Qt::MetaModifier);
    const bool is_letter = !event->text().isEmpty() && event->text().front().isPrint() && with != Qt::ControlModifier;
    const bool opens_menu = is_letter && with && with != kAltGr;
    if (opens_menu) return event->ignore();
    const bool is_typing = is_letter || event->key() == Qt::Key_Backspace || event->key() == Qt::Key_Delete ||
                           event->matches(QKeySequence::Paste);
    if (isReadOnly() && is_typing) control_.OnTypedInVain();
    if (isReadOnly()) return QLineEdit::keyPressEvent(event);
    if (is_letter) return insert(Fit(event->text()));
    if (event->matches(QKeySequence::Paste)) return insert(Fit(QApplication::clipboard()->text()));
    const bool gives_up = event->matches(QKeySequence::Undo) && !isUndoAvailable() && control_.IsEdited();
    gives_up ? control_.PutBack() : QLineEdit::keyPressEvent(event);
  }
  // Text after a dead key, or from a keyboard for another script. Qt would put it into a locked field as well.
  void inputMethodEvent(QInputMethodEvent* event) override {
    const bool goes_on = !event->preeditString().isEmpty();
    const bool has_text = !event->commitString().isEmpty();
    if (isReadOnly()) {
      if (goes_on || has_text) control_.OnTypedInVain();
      return;
    }
    // Qt removes what is marked as soon as the user begins. If he gives up, it comes back.
    if (hasSelectedText() && goes_on) has_removed_text_ = true;
    event->setCommitString(Fit(event->commitString()), event->replacementStart(), event->replacementLength());
    QLineEdit::inputMethodEvent(event);
    if (goes_on && !has_text) return;
    if (std::exchange(has_removed_text_, false) && !has_text) undo();
  }
  // A user who comes back goes on with his entry, or replaces the whole value: he makes no mixture of the two.
  void focusInEvent(QFocusEvent* event) override {
    QLineEdit::focusInEvent(event);
    const auto reason = event->reason();
    if (reason == Qt::ActiveWindowFocusReason) control_.OnUserBack();
    const bool has_chosen_place = reason == Qt::MouseFocusReason || reason == Qt::PopupFocusReason;
    const bool has_pressed_tab = reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason;
    if (!has_chosen_place && !control_.IsEdited()) selectAll();
    if (has_pressed_tab && control_.IsEdited()) deselect();
  }
  // Question marks that nobody has entered leave no room for more letters: what is typed takes their place.
  void mousePressEvent(QMouseEvent* event) override {
    QLineEdit::mousePressEvent(event);
    if (text().count(u'?') == text().size()) selectAll();
  }
  // A value is replaced as a whole: half of a number is no word.
  void mouseDoubleClickEvent(QMouseEvent* event) override {
    QLineEdit::mouseDoubleClickEvent(event);  // Qt knows the third click
    selectAll();
  }
  // A dropped text replaces the whole value too: a 1 put into 40.00 would make a value that nobody meant.
  void dropEvent(QDropEvent* event) override {
    const auto text = event->mimeData()->text();
    if (isReadOnly() || text.isEmpty()) return;
    selectAll();
    insert(Fit(text));
    event->acceptProposedAction();
  }
  // A user who presses the wheel wants to scroll, and not to paste what was marked last.
  void mouseReleaseEvent(QMouseEvent* event) override {
    if (event->button() != Qt::MiddleButton) QLineEdit::mouseReleaseEvent(event);
  }

  QString Fit(QString text) const {
    validator()->fixup(text);
    return text;
  }

  CTextControl& control_;
  bool has_removed_text_ = false;  // for letters that an input method has not brought yet
};

CTextControl::CTextControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)), field_(new Field(GetWidget(), *this)), length_(settings_.text_length) {
  field_->setValidator(new Typing(field_, false));
  if (settings_.element.Attribute(u"isPassword") == u"1") field_->setEchoMode(QLineEdit::Password);
  QObject::connect(field_, &QLineEdit::textChanged, [this] { OnEdited(); });
  SetField(field_, GetFieldWidth(settings_, field_->font()));
}

void CTextControl::OnEdited() {
  // With a menu that was open before the field was locked, or by a screen reader while a page hides the field.
  if (!IsEditable() || !field_->isVisible()) return OnTypedInVain();
  if (!IsEdited()) BeginEntry(FromQt(told_));
  const bool is_undone = !field_->isModified() && !IsChanged();
  if (is_undone) return PutBack();
  OnTyped();
  // A text that was dropped brings the focus along: its entry ends when the user goes on elsewhere. An entry in another
  // field ends now, and brings new values, which must find this entry.
  field_->setFocus(Qt::MouseFocusReason);
}

void CTextControl::ShowValue(const XmlNode& data) {
  if (const auto length = data.Attribute(u"stringLength")) length_ = std::max(0, CConversions::ToLong(*length, 10));
  const auto text = ReadText(data);
  if (!text) return;
  told_ = IsKnown() ? ToQt(*text) : QString();
  field_->setPlaceholderText(IsKnown() ? QString() : ToQt(kNoValue));
}

void CTextControl::ShowTold() {
  if (field_->text() == told_ && !field_->isModified()) return;
  SetText(told_);
  AwaitEntry();
  ShowIfCut(field_, told_, field_->width() - kFrame);
}

// A user who is about to type makes a new value, and no mixture of his entry and the shown value.
void CTextControl::AwaitEntry() {
  field_->window()->focusWidget() == field_ ? field_->selectAll() : field_->setCursorPosition(0);
}

std::optional<std::u16string> CTextControl::ReadText(const XmlNode& data) const { return data.Attribute(u"value"); }

void CTextControl::SetEditable(bool is_editable) {
  field_->setReadOnly(!is_editable);
  SetFieldLook(field_);
}

std::u16string CTextControl::FindError() const {
  auto error = Validate(GetEntry());
  return error.empty() && field_->text() != told_ ? FindEntryError() : error;
}

std::u16string CTextControl::FindEntryError() const {
  const auto& texts = GetController().GetTexts();
  const auto text = GetContent();
  if (length_ > 0 && text.size() > static_cast<std::size_t>(length_)) {
    return FormatText(texts.GetTextByKey(u"EDMERROR_ENGINEERING_VALUE_STRING_LENGTH_EXCEEDED"), length_);
  }
  const bool is_one_line = std::ranges::all_of(text, [](char16_t letter) { return letter >= u' '; });
  return is_one_line ? std::u16string() : texts.GetTextByKey(u"EDMERROR_INVALID_ASCII_STRING");
}

std::u16string CTextControl::GetEntry() const { return FromQt(field_->text()); }

std::u16string CTextControl::GetContent() const { return FromQt(field_->text()); }

std::u16string CTextControl::GetTyped() const { return FromQt(field_->displayText()); }

void CTextControl::SetText(const QString& text) {
  const QSignalBlocker silence(field_);
  field_->setText(text);
}

void CTextControl::Enter(const QString& text) {
  SetText(text);
  field_->setModified(true);
  OnTyped();
  Send();
}

void CTextControl::Send() {
  if (!SetValue(GetValue(), GetTyped())) return;
  told_ = field_->text();
  field_->setModified(false);
  AwaitEntry();
  RefreshState();
}

CPackedAsciiControl::CPackedAsciiControl(IControlView& view, ControlSettings settings)
    : CTextControl(view, std::move(settings)) {
  GetField()->setValidator(new Typing(GetField(), true));
}

std::u16string CPackedAsciiControl::FindEntryError() const {
  const bool is_known =
      std::ranges::all_of(GetContent(), [](char16_t letter) { return letter >= u' ' && letter <= u'_'; });
  return is_known ? CTextControl::FindEntryError()
                  : GetController().GetTexts().GetTextByKey(u"EDMERROR_INVALID_PACKED_ASCII_STRING");
}

CEnumTextControl::CEnumTextControl(IControlView& view, ControlSettings settings)
    : CTextControl(view, Locked(std::move(settings))) {}

std::optional<std::u16string> CEnumTextControl::ReadText(const XmlNode& data) const {
  const auto value = CTextControl::ReadText(data);
  const auto choices = ReadChoices(data);
  const int position = FindChoice(choices, value.value_or(u""));
  return position < 0 ? value : choices[static_cast<std::size_t>(position)].caption;
}

}  // namespace dtm
