#include "app/creator/xml.h"

#include "app/EncryptionNDecryptionHandler.h"

namespace app::creator {

std::optional<std::string> loadXmlText(const std::string& file, Base base) {
  auto text = readFile(base / file);
  if (!text) return std::nullopt;
  // The desktop build encrypts project files when it saves them. Files from an archive aren't encrypted yet.
  bool isPlain = text->substr(0, text->find_first_not_of(" \t\r\n\xEF\xBB\xBF") + 1).ends_with('<');
  if (ENDHandler && !isPlain) text = ENDHandler->decryptXmlData(file, base);
  return text;
}

std::optional<xmlNode> loadXml(const std::string& file, Base base) {
  auto text = loadXmlText(file, base);
  return text ? parseXml(*text) : std::nullopt;
}

}  // namespace app::creator
