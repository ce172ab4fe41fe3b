#include "frame/UserFiles_main.h"

#include <QFileDialog>
#include <QSaveFile>
#include <QStandardPaths>

namespace dtm {

namespace {

QString MakeFilter(const QString& kind, const QString& ending) {
  return QString("%1 (*.%2);;All files (*)").arg(kind, ending);
}

}  // namespace

QString UserFiles::AskForFile(const QString& title, const QString& kind, const QString& ending) {
  QFileDialog dialog(window_, title, GetFolder(), MakeFilter(kind, ending));
  dialog.setFileMode(QFileDialog::ExistingFile);
  return Ask(dialog);
}

QString UserFiles::AskForNewFile(const QString& title, const QString& kind, const QString& ending,
                                 const QString& suggestion) {
  const QFileInfo suggested(QDir(GetFolder()).filePath(suggestion));
  QFileDialog dialog(window_, title, suggested.path(), MakeFilter(kind, ending));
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

QString UserFiles::Ask(QFileDialog& dialog) {
  if (!dialog.exec()) return {};
  const auto file = dialog.selectedFiles().front();
  folder_ = QFileInfo(file).path();
  return file;
}

std::optional<QByteArray> UserFiles::Read(const QString& name) const {
  QFile file(name);
  if (file.open(QIODevice::ReadOnly)) return file.readAll();
  tell_(QString("\"%1\" could not be read: %2").arg(name, file.errorString()));
  return std::nullopt;
}

bool UserFiles::Write(const QString& name, const std::function<void(QIODevice&)>& write) const {
  QSaveFile file(name);
  if (file.open(QIODevice::WriteOnly)) {
    write(file);
    if (file.commit()) return true;
  }
  tell_(QString("\"%1\" could not be written: %2").arg(name, file.errorString()));
  return false;
}

}  // namespace dtm
