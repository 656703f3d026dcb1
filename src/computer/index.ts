export { ComputerPanelHost } from "./panel/computer-panel-host";
