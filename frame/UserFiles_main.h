#pragma once

#include <QIODevice>
#include <functional>
#include <optional>

class QFileDialog;

namespace dtm {

// The files that the user chooses. He is asked where he was last, and at first among his documents.
class UserFiles {
 public:
  // Tells the user why a file can't be read or written.
  using Tell = std::function<void(const QString&)>;
  UserFiles(QWidget* window, Tell tell) : window_(window), tell_(std::move(tell)) {}

  // Both are empty when he gives up. A new file gets this ending, unless he types another one.
  QString AskForFile(const QString& title, const QString& kind, const QString& ending);
  QString AskForNewFile(const QString& title, const QString& kind, const QString& ending, const QString& suggestion);

  std::optional<QByteArray> Read(const QString& name) const;
  // What can't be written leaves the old file as it was.
  bool Write(const QString& name, const std::function<void(QIODevice&)>& write) const;

 private:
  QString GetFolder() const;
  QString Ask(QFileDialog& dialog);

  QWidget* const window_;
  const Tell tell_;
  QString folder_;
};

}  // namespace dtm
