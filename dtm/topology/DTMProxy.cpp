/*
 * Reads and writes the parameters of another DTM as one whole XML document. Each access goes
 * through LoadDTM, which borrows the DTM on the first call and reuses the pointer in dtm_
 * afterwards. A new bus place is therefore a read, an edit, a write and a second read, all on the
 * same borrowed DTM.
 */
#include "dtm/topology/DTMProxy.h"

#include "foundation/errors/BaseException.h"

namespace dtm {

namespace {

constexpr std::u16string_view kAllParameters = u"FDT";

}  // namespace

ComPtr<IDtm> CDTMProxy::LoadDTM() {
  if (!dtm_) dtm_ = frame_.BorrowDtm(system_tag_);
  if (!dtm_) throw CBaseException(HERE, kErrorDtmNotFound, system_tag_);
  return ComPtr(dtm_.get());
}

ComPtr<IDtmParameter> CDTMProxy::GetParameterAccess() {
  auto access = LoadDTM().As<IDtmParameter>();
  if (!access) throw CBaseException(HERE, kErrorInterfaceNotSupported, u"IDtmParameter");
  return access;
}

CDTMParameterDocument CDTMProxy::GetParameters() {
  Bstr parameters;
  GetParameterAccess()->GetParameters(Bstr(kAllParameters).Get(), parameters.Out());
  return CDTMParameterDocument(parameters.View());
}

void CDTMProxy::SetParameters(const CDTMParameterDocument& parameters) {
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result =
      GetParameterAccess()->SetParameters(Bstr(kAllParameters).Get(), Bstr(parameters.GetXML()).Get(), &accepted);
  // Only VARIANT_TRUE, which is -1, counts as acceptance, so an answer of 1 is refused.
  if (Failed(result) || accepted != VARIANT_TRUE) throw CBaseException(HERE, kErrorParameterDocumentRefused);
}

void CDTMProxy::SetBusInformation(const CBusInformation& information) {
  auto parameters = GetParameters();
  parameters.SetBusInformation(information);
  SetParameters(parameters);
  // A DTM may accept the document and still keep its old one, so the place is read back and
  // compared.
  const auto shown = information.CreateEmpty();
  GetParameters().GetBusInformation(*shown);
  if (!shown->Equals(information)) throw CBaseException(HERE, kErrorParameterDocumentRefused);
}

}  // namespace dtm
