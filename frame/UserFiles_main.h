#pragma once

#include <QByteArray>
#include <QString>

class QFileDialog;
class QWidget;

namespace dtm {

// The files that the user chooses. He is asked in the folder that he chose last, and at first among his documents.
class UserFiles {
 public:
  explicit UserFiles(QWidget* window) : window_(window) {}

  // Both are empty when he gives up. A new file gets this ending, unless he types another one.
  QString AskForFile(const QString& title, const QString& kind, const QString& ending);
  QString AskForNewFile(const QString& title, const QString& kind, const QString& ending, const QString& suggestion);

  // Both raise an error that tells the user the reason. What can't be written leaves the old file as it was.
  static QByteArray Read(const QString& name);
  static void Write(const QString& name, const QByteArray& content);

 private:
  QString GetFolder() const;
  QString Ask(QFileDialog& dialog);

  QWidget* const window_;
  QString folder_;
};

}  // namespace dtm
