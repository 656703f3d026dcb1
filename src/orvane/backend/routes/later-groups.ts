import { registerAlwaysAllowRoutes } from "./always-allow";
import { registerAppRoutes } from "./apps";
import { registerAttachmentRoutes } from "./attachments";
import { registerFolderRoutes } from "./bot-folders";
import { registerBotProfileRoutes } from "./bot-profile";
import { registerBotSettingsRoute } from "./bot-settings";
import { registerChannelRoutes } from "./channels";
import { registerCloudRoomRoutes } from "./cloud-rooms";
import { registerCommitRoutes } from "./commits";
import { registerComputerStatusRoute } from "./computer-status";
import { registerConnectorRoutes } from "./connectors";
import { registerFeatureRoutes } from "./features";
import { registerImageServiceRoutes } from "./image-service";
import { registerMarketplaceRoutes } from "./marketplace";
import { registerMcpRoutes } from "./mcp-servers";
import { registerMemberRoutes } from "./members";
import { registerMessageEditRoute } from "./message-edits";
import { registerMessageFileRoutes } from "./message-files";
import { registerPushRoutes } from "./push";
import { registerRecipeRoutes } from "./recipes";
import { registerRoutineChangeRoutes } from "./routine-changes";
import { registerSearchRoute } from "./search";
import { registerSecretRoutes } from "./secrets";
import { registerShareRoutes } from "./shares";
import { registerSidebarSectionRoutes } from "./sidebar-sections";
import { registerSignInRoutes } from "./sign-in";
import { registerSkillLibraryRoutes } from "./skill-library";
import { registerSyncPullRoute } from "./sync-pull";
import { registerTerminalRoutes } from "./terminals";
import { registerThreadSettingsRoute } from "./thread-settings";
import { registerUnsupportedFeatureRoutes } from "./unsupported-features";
import { registerUsageRoutes } from "./usage";

/**
 * The routes that the first screen does not need, in match order. Their code loads after the first screen, or on the
 * first request for one of these routes. Registering them must therefore not start anything that has to run earlier,
 * such as a listener.
 */
export const LATER_GROUPS = [
  registerSignInRoutes,
  registerBotSettingsRoute,
  registerThreadSettingsRoute,
  registerSearchRoute,
  registerCloudRoomRoutes,
  registerConnectorRoutes,
  registerRoutineChangeRoutes,
  registerSyncPullRoute,
  registerPushRoutes,
  registerTerminalRoutes,
  registerBotProfileRoutes,
  registerSkillLibraryRoutes,
  registerFeatureRoutes,
  registerImageServiceRoutes,
  registerSecretRoutes,
  registerChannelRoutes,
  registerShareRoutes,
  registerCommitRoutes,
  registerAppRoutes,
  registerMarketplaceRoutes,
  registerRecipeRoutes,
  registerAttachmentRoutes,
  registerMcpRoutes,
  registerMemberRoutes,
  registerUsageRoutes,
  registerFolderRoutes,
  registerAlwaysAllowRoutes,
  registerComputerStatusRoute,
  registerMessageEditRoute,
  registerMessageFileRoutes,
  registerSidebarSectionRoutes,
  registerUnsupportedFeatureRoutes,
];
