#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "DeviceModel/commands/CommandStore.h"
#include "DeviceModel/parameters/VirtualMemory.h"

namespace dtm {

// The value that a parameter has in its image.
RequestValue GetRequestValue(const CPrimitiveParameter& parameter);

// Turns parameter values into the data of a request, and the data of an answer into parameter values, in an image that
// the caller has locked. A transaction that the device does not have, and one without data, asks for nothing and
// delivers nothing.
//
// The values of an identifier take the place of the image's, also where they decide the way through the answer.
class CCommandAssembler {
 public:
  explicit CCommandAssembler(const CCommandStore& store) : store_(store) {}

  // Raises for a parameter that the image lacks, and for a write that is not given all its values into the online
  // image: the device may have others by now.
  std::vector<std::uint8_t> AssembleRequest(const CCommandIdentifier& identifier, const CVirtualMemory& image) const;
  // How many bytes the answer must have.
  std::uint32_t GetExpectedResponseLength(const CCommandIdentifier& identifier, const CVirtualMemory& image) const;
  // Tells which parameters the answer brought. Raises error 555 for the answer to another request than the one that was
  // sent, of which nothing is taken, and for data that end too early, of which is taken what stands before the end.
  std::vector<ParameterId> DisassembleResponse(const CCommandIdentifier& identifier, CVirtualMemory& image,
                                               std::span<const std::uint8_t> request,
                                               std::span<const std::uint8_t> data) const;
  // The parameters whose values the request carries, and those that the answer will bring.
  std::vector<ParameterId> GetRequestParameters(const CCommandIdentifier& identifier,
                                                const CVirtualMemory& image) const;
  std::vector<ParameterId> GetResponseParameters(const CCommandIdentifier& identifier,
                                                 const CVirtualMemory& image) const;

 private:
  const TransactionDefinition& FindTransaction(const CCommandIdentifier& identifier) const;
  void CheckRepeatedBytes(const CCommandIdentifier& identifier, const CVirtualMemory& image,
                          std::span<const std::uint8_t> request, std::span<const std::uint8_t> data) const;

  const CCommandStore& store_;
};

}  // namespace dtm
