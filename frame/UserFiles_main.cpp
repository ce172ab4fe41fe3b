#include "frame/UserFiles_main.h"

#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QSaveFile>
#include <QStandardPaths>
#include <cerrno>
#include <unistd.h>

#include "foundation/errors/BaseException.h"
#include "gui/Text.h"

namespace dtm {

namespace {

constexpr qint64 kMostBytes = 16 << 20;  // no data set comes near that
const QString kNoFile = "It is no file";

// Whether something else has the name: a folder, a device, or a pipe, which would never end.
bool IsNoFile(const QString& name) { return QFileInfo::exists(name) && !QFileInfo(name).isFile(); }

QString MakeFilter(const QString& kind, const QString& ending) {
  return QString("%1 (*.%2);;All files (*)").arg(kind, ending);
}

// Replaces a file with a new one, or returns the reason why it can't. The whole content must be on the disk before:
// commit() would not notice that a part of it found no room.
QString Replace(const QString& name, const QByteArray& content) {
  if (IsNoFile(name)) return kNoFile;
  QSaveFile file(name);
  if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered)) return file.errorString();
  for (qint64 written = 0; written < content.size();) {
    const auto size = file.write(content.data() + written, content.size() - written);
    if (size <= 0) return file.errorString();
    written += size;
  }
  // A network drive may tell only now that it is full. Some file systems can't tell.
  if (fsync(file.handle()) != 0 && errno != EINVAL) return qt_error_string(errno);
  return file.commit() ? QString() : file.errorString();
}

}  // namespace

// A dialog for one file. Qt's own would split a name at its double quotes.
class UserFiles::FileDialog : public QFileDialog {
 public:
  using QFileDialog::QFileDialog;

  QString GetFile() const { return quoted_file_.isEmpty() ? selectedFiles().front() : quoted_file_; }

 private:
  void accept() override {
    const auto* field = findChild<QLineEdit*>();  // the desktop's own dialog has none
    if (!field || !field->text().contains('"')) return QFileDialog::accept();
    auto file = directory().filePath(field->text());
    if (acceptMode() == AcceptSave) {
      if (QFileInfo(file).suffix().isEmpty()) file += "." + defaultSuffix();
      const auto question = QString("%1 already exists.\nDo you want to replace it?").arg(QFileInfo(file).fileName());
      if (QFileInfo::exists(file) &&
          QMessageBox::warning(this, windowTitle(), question, QMessageBox::Yes | QMessageBox::No, QMessageBox::No) !=
              QMessageBox::Yes) {
        return;
      }
    }
    quoted_file_ = file;
    QDialog::accept();
  }

  QString quoted_file_;
};

QString UserFiles::AskForFile(const QString& title, const QString& kind, const QString& ending) {
  FileDialog dialog(window_, title, GetFolder(), MakeFilter(kind, ending));
  return Ask(dialog);
}

QString UserFiles::AskForNewFile(const QString& title, const QString& kind, const QString& ending,
                                 const QString& suggestion) {
  const QFileInfo suggested(QDir(GetFolder()).filePath(suggestion));
  FileDialog dialog(window_, title, suggested.path(), MakeFilter(kind, ending));
  dialog.setAcceptMode(QFileDialog::AcceptSave);
  dialog.setDefaultSuffix(ending);
  dialog.selectFile(suggested.fileName());
  return Ask(dialog);
}

QString UserFiles::GetFolder() const {
  if (!folder_.isEmpty()) return folder_;
  const auto documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
  return QDir(documents).exists() ? documents : QDir::homePath();
}

QString UserFiles::Ask(FileDialog& dialog) {
  if (!dialog.exec()) return {};
  const auto file = dialog.GetFile();
  folder_ = QFileInfo(file).path();
  return file;
}

QByteArray UserFiles::Read(const QString& name) {
  const auto fail = [&](const QString& reason) {
    throw CBaseException(HERE, FromQt(QString("\"%1\" could not be read: %2").arg(name, reason)));
  };
  QFile file(name);
  if (IsNoFile(name)) fail(kNoFile);
  if (!file.open(QIODevice::ReadOnly)) fail(file.errorString());
  const auto content = file.read(kMostBytes + 1);
  if (file.error() != QFileDevice::NoError) fail(file.errorString());
  if (content.size() > kMostBytes) fail("It is too large");
  return content;
}

void UserFiles::Write(const QString& name, const QByteArray& content) {
  if (const auto reason = Replace(name, content); !reason.isEmpty()) {
    throw CBaseException(HERE, FromQt(QString("\"%1\" could not be written: %2").arg(name, reason)));
  }
}

}  // namespace dtm
