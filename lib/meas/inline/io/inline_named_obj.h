// The measurements that fill, list and empty the store, and that move its objects to and from files.
#pragma once

#include <string>

namespace Kestrel {
namespace InlineIbisReadNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineIbisReadNamedObjEnv
namespace InlineIbisWriteNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineIbisWriteNamedObjEnv
namespace InlineIbisWriteEraseNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineIbisWriteEraseNamedObjEnv
namespace InlineEraseNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineEraseNamedObjEnv
namespace InlineListNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineListNamedObjEnv
namespace InlineGaussianInitNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineGaussianInitNamedObjEnv
namespace InlineSmewReadNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineSmewReadNamedObjEnv
namespace InlineSmewWriteNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineSmewWriteNamedObjEnv
namespace InlineNERSCReadNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineNERSCReadNamedObjEnv
namespace InlineNERSCWriteNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineNERSCWriteNamedObjEnv
namespace InlineXMLWriteNamedObjEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineXMLWriteNamedObjEnv
} // namespace Kestrel
