import { setLaterRoutes } from "../router/router";
import { registerAuthRoutes } from "./auth";
import { registerBillingRoutes } from "./billing";
import { registerBotRoutes } from "./bots";
import { registerBrandRoute } from "./brand";
import { registerCardRoutes } from "./cards";
import { registerCloudRoomListRoute } from "./cloud-room-list";
import { registerCodeAppRelayRoutes } from "./code-relay";
import { registerComputerRoutes } from "./computers";
import { registerConfigRoutes } from "./config";
import { registerConnectedServicesRoute } from "./connected-services";
import { registerEffortRoutes } from "./effort";
import { registerGroupRoutes } from "./groups";
import { registerInstanceRoutes } from "./instances";
import { registerMessageRoutes } from "./messages";
import { registerModelRoutes } from "./models";
import { registerPreviewRoutes } from "./previews";
import { registerRoutineRoutes } from "./routines";
import { registerThisPcRoutes } from "./this-pc";
import { registerThreadRoutes } from "./threads";
import { registerTurnControlRoutes } from "./turn-control";
import { registerWorkspaceRoutes } from "./workspace-files";

/**
 * The routes that the first screen requests, and those that start a listener or a watch. They are in match order: if
 * two groups register the same path, the earlier one wins. All others belong in `LATER_GROUPS`.
 */
const GROUPS = [
  registerAuthRoutes,
  registerBrandRoute,
  registerBotRoutes,
  registerPreviewRoutes,
  registerThreadRoutes,
  registerMessageRoutes,
  registerTurnControlRoutes,
  registerCardRoutes,
  registerInstanceRoutes,
  registerCloudRoomListRoute,
  registerModelRoutes,
  registerWorkspaceRoutes,
  registerComputerRoutes,
  registerBillingRoutes,
  registerConnectedServicesRoute,
  registerRoutineRoutes,
  registerEffortRoutes,
  registerConfigRoutes,
  registerGroupRoutes,
  registerThisPcRoutes,
  registerCodeAppRelayRoutes,
];

let isInstalled = false;

/** Registers all routes. Idempotent. */
export function installLocalRoutes(): void {
  if (isInstalled) return;
  isInstalled = true;
  for (const register of GROUPS) register();
  setLaterRoutes(async () => {
    const { LATER_GROUPS } = await import("./later-groups");
    for (const register of LATER_GROUPS) register();
  });
}
