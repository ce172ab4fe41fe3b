#include "gui/Look.h"

#include <QChildEvent>
#include <QVariant>
#include <QWidget>

#include "gui/Colours.h"

namespace dtm {

namespace {

// Qt hands a widget's font and colours on to its children only while the frame application has no style sheet, not even
// one for its menu bar. So each child gets them as its own.
class Heritage : public QObject {
 public:
  explicit Heritage(QWidget* widget) : QObject(widget) { HandOn(*widget); }

 private:
  // What a widget had before the style sheet changed it, which the frame may take away again.
  static constexpr char kOwnLook[] = "own_look";

  void HandOn(QWidget& widget) {
    widget.installEventFilter(this);
    for (auto* child : widget.findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) GiveTo(*child, widget);
  }
  void GiveTo(QWidget& child, const QWidget& parent) {
    if (child.isWindow()) return;
    const auto own = parent.property(kOwnLook).toList();
    const auto parent_palette = own.isEmpty() ? parent.palette() : own[0].value<QPalette>();
    const auto parent_font = own.isEmpty() ? parent.font() : own[1].value<QFont>();
    // What the child has of its own stays.
    auto palette = child.palette().resolve(parent_palette);
    palette.setResolveMask(child.palette().resolveMask() | parent_palette.resolveMask());
    child.setPalette(palette);
    auto font = child.font().resolve(parent_font);
    font.setResolveMask(child.font().resolveMask() | parent_font.resolveMask());
    child.setFont(font);
    HandOn(child);
  }
  bool eventFilter(QObject* parent, QEvent* event) override {
    if (event->type() == QEvent::Polish) {
      const auto& widget = static_cast<const QWidget&>(*parent);
      parent->setProperty(kOwnLook, QVariantList{widget.palette(), widget.font()});
    }
    if (event->type() != QEvent::ChildAdded) return false;
    auto* child = static_cast<QChildEvent*>(event)->child();
    if (child->isWidgetType()) GiveTo(static_cast<QWidget&>(*child), static_cast<QWidget&>(*parent));
    return false;
  }
};

}  // namespace

void SetLook(QWidget* widget) {
  auto font = widget->font();
  font.setPixelSize(12);
  widget->setFont(font);

  // Nothing is left to the desktop, which may be dark.
  QPalette palette{QColor(colours::kWindow)};
  const std::pair<QPalette::ColorRole, Colour> kColours[] = {
      {QPalette::Window, colours::kWindow},
      {QPalette::WindowText, colours::kText},
      {QPalette::Base, colours::kField},
      {QPalette::Text, colours::kText},
      {QPalette::Button, colours::kWindow},
      {QPalette::ButtonText, colours::kText},
      {QPalette::Highlight, colours::kAccent},
      {QPalette::HighlightedText, colours::kField},
      {QPalette::Link, colours::kAccent},
      {QPalette::PlaceholderText, colours::kFaintText},
      {QPalette::ToolTipBase, colours::kField},
      {QPalette::ToolTipText, colours::kText},
      {QPalette::AlternateBase, colours::kReadOnlyField},
  };
  for (const auto& [role, colour] : kColours) palette.setColor(role, QColor(colour));
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
    palette.setColor(QPalette::Disabled, role, QColor(colours::kQuietText));
  }
  widget->setPalette(palette);
  new Heritage(widget);
}

void SetFieldLook(QWidget* field, bool is_editable, bool is_present) {
  auto palette = field->palette();
  palette.setColor(QPalette::Base, QColor(is_editable ? colours::kField : colours::kReadOnlyField));
  palette.setColor(QPalette::Text, QColor(is_present ? colours::kText : colours::kFaintText));
  palette.setColor(QPalette::HighlightedText, QColor(is_present ? colours::kField : colours::kFaintSelectedText));
  field->setPalette(palette);
}

void SetWarningLook(QWidget* text) {
  auto font = text->font();
  font.setPixelSize(11);
  text->setFont(font);
  auto palette = text->palette();
  palette.setColor(QPalette::WindowText, QColor(colours::kError));
  text->setPalette(palette);
}

}  // namespace dtm
