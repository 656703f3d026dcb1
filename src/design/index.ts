export { DesignHost } from "./host/design-host";
