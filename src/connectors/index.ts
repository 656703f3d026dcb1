import { lazy } from "@/lib/language/use-language";

export { fetchConnectedServices } from "./connected-services";
export { ConnectorLogo } from "./connector-logo";
export { ConnectorsPanelHost } from "./connectors-panel-host";

export const ImageServiceCard = lazy(async () => ({
  default: (await import("./image-service/image-service-card")).ImageServiceCard,
}));
