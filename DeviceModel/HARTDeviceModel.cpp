/*
 * Builds the model of one device and connects its parts. The initializer list creates the services
 * around one shared set of parameters that still has no images. The constructor's body then adds
 * and fills the online and the offline image from the same definitions, runs the updaters, and
 * creates the user interface and the documentation that draws on it. Only then do the
 * communication and the user interface get the operations that run methods.
 */
#include "DeviceModel/HARTDeviceModel.h"

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/views/MenuBuilder.h"
#include "DeviceModel/views/UIService.h"
#include "foundation/LanguageSupport.h"

namespace dtm {

namespace {

// Without access to the device the result stays empty, and GetIdentificationService then returns
// null to the services that ask for it.
std::optional<CHARTIdentificationService> Identify(const CBaseLibraryInterfaces& interfaces,
                                                   const CParameters& parameters, const DeviceDescription& device) {
  if (!interfaces.hart_access) return std::nullopt;
  return std::optional<CHARTIdentificationService>(std::in_place, interfaces, parameters, device);
}

// The values that a command reads depend on the values in its request, such as the number of a record. An edit of that
// number makes the values of the record out of date.
void AddSelections(const CommandTable& commands, const CVirtualMemory& image) {
  using enum CommandItem::Kind;
  // If a read sends a record number and gets back a name, the name becomes a dependent of the
  // number. This needs parameters that already exist in the image.
  for (const auto& transaction : commands.transactions) {
    if (transaction.use != TransactionDefinition::Use::kReads) continue;
    for (const auto& selection : transaction.request) {
      for (const auto& item : transaction.response) {
        // Constants and items with a path create no link. A parameter that the answer merely
        // repeats is skipped, as it would otherwise depend on itself.
        if (selection.kind != kParameter || item.kind != kParameter || item.value == selection.value) continue;
        image.GetPrimitiveParameter(selection.value).AddDependent(image.GetPrimitiveParameter(item.value));
      }
    }
  }
}

}  // namespace

// Members are created in the order of their declaration, not of this list. GetTransferEnvironment
// already reads commands_, communication_ and methods_ here, so these have to stand before the
// services that call it.
CHARTDeviceModel::CHARTDeviceModel(const DeviceDescription& device, const CBaseLibraryInterfaces& interfaces,
                                   std::u16string_view offline_control, std::u16string_view online_control)
    : device_(device),
      interfaces_(interfaces),
      online_(services_, u"OnlineParameters", true),
      offline_(services_, u"OfflineParameters", false),
      identification_(Identify(interfaces_, parameters_, device)),
      commands_(interfaces_, services_, parameters_, device, GetIdentificationService()),
      methods_({interfaces_, services_, parameters_, device, commands_}),
      communication_(interfaces_, services_, parameters_, device, commands_),
      observation_(parameters_, interfaces_.ui_manager),
      persistence_(interfaces_, services_, parameters_),
      export_(services_, parameters_),
      upload_(GetTransferEnvironment(), met_device_),
      download_(GetTransferEnvironment(), met_device_),
      consistency_(GetTransferEnvironment()) {
  const auto& logger = services_.logger;
  try {
    logger.LogInfo(u"Initializing Device Model!");
    parameters_.AddVirtualMemory(online_, kOnlineImage);
    logger.LogInfo(u"Diagnosis Parameters are up and running!");
    parameters_.AddVirtualMemory(offline_, kOfflineImage);
    logger.LogInfo(u"Configuration Parameters are up and running!");
    logger.LogInfo(u"Communication is up and running!");
    if (identification_) logger.LogInfo(u"Identification Service is up and running!");
    logger.LogInfo(u"FDT Services are up and running!");
    // Menus and controls name methods by text, so each name has to be known with its id before the
    // user interface is created.
    for (const auto& method : device.methods) services_.names.AddName(method.id, method.name);
    logger.LogInfo(u"Method Layer is up and ready!");
    Define(online_, online_control, &services_);
    Define(offline_, offline_control, nullptr);
    // Only the online image gets these links, and only after Define has created its parameters.
    AddSelections(device.commands.GetTable(), online_);
    device.commands.RegisterNames(services_.names);
    // The initial values decide which parameters are visible.
    offline_.RunUpdaters(true);
    online_.RunUpdaters(true);
    if (device.device_id != kNoParameter) persistence_.AddAdditionalData(met_device_, u"MetDevice");
    for (const auto id : device.download) offline_.GetPrimitiveParameter(id).SetUpToDate(false);  // not entered yet
    // The edit begins after the updaters have run, so the initial values are in place before it.
    offline_.BeginEdit();
    // A device without a layout file gets its user interface from its menus, any other device from
    // the file.
    if (device.layout_file.empty()) {
      user_interface_ =
          std::make_unique<CMenuBuilder>(interfaces_, services_, parameters_, device.methods, device.menus);
    } else {
      user_interface_ =
          std::make_unique<CUIService>(interfaces_, services_, parameters_, device.methods, device.layout_file);
    }
    logger.LogInfo(u"UI Service is up and running!");
    // The documentation takes the user interface by reference, so it is created second. Being
    // declared after it, it is also destroyed first.
    documentation_.emplace(GetTransferEnvironment(), *user_interface_);
    communication_.SetOperations(&methods_);
    user_interface_->SetOperations(&methods_);
    logger.LogInfo(u"Device Model is up and running!");
  } catch (...) {
    // A constructor that throws never reaches the destructor's body, so the failure is logged
    // here. The members that exist are still destroyed.
    logger.Log(kLogError, u"Could not create Device Model", Caught(HERE).GetErrorText());
    interfaces_.SignalError(Translate(u"ERROR_CREATING_DEVICE_MODEL"));
    Rethrow(HERE);
  }
}

// The body runs before any member is destroyed, so the logger still works here.
CHARTDeviceModel::~CHARTDeviceModel() { services_.logger.LogInfo(u"Shutting down Device Model ..."); }

CUpDownLoadEnvironment CHARTDeviceModel::GetTransferEnvironment() {
  return {interfaces_,
          services_,
          parameters_,
          device_,
          communication_,
          methods_,
          commands_.GetAssembler(),
          GetIdentificationService()};
}

// Both images have the same names, so only one of the calls passes `names`.
void CHARTDeviceModel::Define(CVirtualMemory& image, std::u16string_view control, CCommonServices* names) {
  image.SetEventSink(interfaces_.ui_manager);
  image.AddListener(std::u16string(control));
  DefineStandardHartParameters(image, names);
  // The exception ends up in the constructor's handler, which logs it, tells the frame and raises
  // it again.
  if (!DefineParameters(device_.parameters, image, names)) {
    throw CBaseException(HERE, u"The parameters of the device could not be created");
  }
}

}  // namespace dtm
