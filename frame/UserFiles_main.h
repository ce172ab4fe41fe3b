#pragma once

#include <QByteArray>
#include <QString>

class QWidget;

namespace dtm {

// The files that the user chooses. He is asked in the folder that he chose last, and at first among his documents.
class UserFiles {
 public:
  explicit UserFiles(QWidget* window) : window_(window) {}

  // Both questions return an empty name when the user gives up. A new file gets this ending, unless he types another.
  QString AskForFile(const QString& title, const QString& kind, const QString& ending);
  QString AskForNewFile(const QString& title, const QString& kind, const QString& ending, const QString& suggestion);

  // Read and Write raise an error that tells the user the reason. A write that fails leaves the old file as it was.
  static QByteArray Read(const QString& name);
  static void Write(const QString& name, const QByteArray& content);

 private:
  class FileDialog;

  QString GetFolder() const;
  QString Ask(FileDialog& dialog);

  QWidget* const window_;
  QString folder_;
};

}  // namespace dtm
