export { fetchConnectedServices } from "./connected-services";
export { ConnectorLogo } from "./connector-logo";
export { ConnectorsPanelHost } from "./connectors-panel-host";
