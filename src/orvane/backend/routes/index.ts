import { registerAppRoutes } from "./apps";
import { registerAttachmentRoutes } from "./attachments";
import { registerAuthRoutes } from "./auth";
import { registerBillingRoutes } from "./billing";
import { registerBotProfileRoutes } from "./bot-profile";
import { registerBotRoutes } from "./bots";
import { registerBrandRoute } from "./brand";
import { registerChannelRoutes } from "./channels";
import { registerCloudRoomRoutes } from "./cloud-rooms";
import { registerCodeAppRelayRoutes } from "./code-relay";
import { registerCommitRoutes } from "./commits";
import { registerComputerRoutes } from "./computers";
import { registerConfigRoutes } from "./config";
import { registerConnectorRoutes } from "./connectors";
import { registerEffortRoutes } from "./effort";
import { registerFeatureRoutes } from "./features";
import { registerFixedListRoutes } from "./fixed-answers";
import { registerGroupRoutes } from "./groups";
import { registerImageServiceRoutes } from "./image-service";
import { registerMarketplaceRoutes } from "./marketplace";
import { registerMcpRoutes } from "./mcp-servers";
import { registerMemberRoutes } from "./members";
import { registerMiscRoutes } from "./misc";
import { registerModelRoutes } from "./models";
import { registerPushRoutes } from "./push";
import { registerRecipeRoutes } from "./recipes";
import { registerRoutineRoutes } from "./routines";
import { registerSecretRoutes } from "./secrets";
import { registerShareRoutes } from "./shares";
import { registerSkillLibraryRoutes } from "./skill-library";
import { registerSyncPullRoute } from "./sync-pull";
import { registerTerminalRoutes } from "./terminals";
import { registerThisPcRoutes } from "./this-pc";
import { registerWorkspaceRoutes } from "./workspace-files";

/** In match order: if two groups register the same path, the earlier one wins. */
const GROUPS = [
  registerAuthRoutes,
  registerBrandRoute,
  registerBotRoutes,
  registerGroupRoutes,
  registerCloudRoomRoutes,
  registerModelRoutes,
  registerSyncPullRoute,
  registerPushRoutes,
  registerWorkspaceRoutes,
  registerTerminalRoutes,
  registerComputerRoutes,
  registerBillingRoutes,
  registerBotProfileRoutes,
  registerSkillLibraryRoutes,
  registerFeatureRoutes,
  registerConnectorRoutes,
  registerImageServiceRoutes,
  registerSecretRoutes,
  registerChannelRoutes,
  registerShareRoutes,
  registerThisPcRoutes,
  registerCodeAppRelayRoutes,
  registerCommitRoutes,
  registerAppRoutes,
  registerRoutineRoutes,
  registerMarketplaceRoutes,
  registerRecipeRoutes,
  registerEffortRoutes,
  registerAttachmentRoutes,
  registerConfigRoutes,
  registerMcpRoutes,
  registerMemberRoutes,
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
