import { registerAttachmentRoutes } from "./attachments";
import { registerAuthRoutes } from "./auth";
import { registerBillingRoutes } from "./billing";
import { registerBotRoutes } from "./bots";
import { registerBrandRoute } from "./brand";
import { registerComputerRoutes } from "./computers";
import { registerTerminalRoutes } from "./terminals";
import { registerConfigRoutes } from "./config";
import { registerEffortRoutes } from "./effort";
import { registerFixedListRoutes } from "./fixed-answers";
import { registerMiscRoutes } from "./misc";
import { registerSyncPullRoute } from "./sync-pull";
import { registerWorkspaceRoutes } from "./workspace-files";

/** In match order: if two groups register the same path, the earlier one wins. */
const GROUPS = [
  registerAuthRoutes,
  registerBrandRoute,
  registerBotRoutes,
  registerSyncPullRoute,
  registerWorkspaceRoutes,
  registerTerminalRoutes,
  registerComputerRoutes,
  registerBillingRoutes,
  registerEffortRoutes,
  registerAttachmentRoutes,
  registerConfigRoutes,
  registerFixedListRoutes,
  registerMiscRoutes,
];

let isInstalled = false;

/** Registers all routes. Idempotent. */
export function installLocalRoutes(): void {
  if (isInstalled) return;
  isInstalled = true;
  for (const register of GROUPS) register();
}
