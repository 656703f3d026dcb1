export { EngineUpdateNotice } from "./engine-update-notice";
