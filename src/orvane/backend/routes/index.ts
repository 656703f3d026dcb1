import { setLaterRoutes } from "../router/router";
import { registerAuthRoutes } from "./auth";
import { registerBillingRoutes } from "./billing";
import { registerBotRoutes } from "./bots";
import { registerBrandRoute } from "./brand";
import { registerCloudRoomRoutes } from "./cloud-rooms";
import { registerComputerRoutes } from "./computers";
import { registerConfigRoutes } from "./config";
import { registerConnectorRoutes } from "./connectors";
import { registerEffortRoutes } from "./effort";
import { registerModelRoutes } from "./models";
import { registerRoutineRoutes } from "./routines";
import { registerWorkspaceRoutes } from "./workspace-files";

/**
 * The routes that the first screen requests, in match order: if two groups register the same path, the earlier one wins.
 * All others belong in `LATER_GROUPS`.
 */
const GROUPS = [
  registerAuthRoutes,
  registerBrandRoute,
  registerBotRoutes,
  registerCloudRoomRoutes,
  registerModelRoutes,
  registerWorkspaceRoutes,
  registerComputerRoutes,
  registerBillingRoutes,
  registerConnectorRoutes,
  registerRoutineRoutes,
  registerEffortRoutes,
  registerConfigRoutes,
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
