export { InspectorHost } from "./inspector-host";
