import type { ComponentType } from "react";
import { EnginesSettingsPage } from "@/engines";
import { lazy } from "@/lib/language/use-language";
import { ConnectionsSettings } from "@/provider-keys";
import { AppearanceSettings } from "./appearance/appearance-settings";
import { ExperimentalSettings } from "./experimental-settings";
import { GeneralSettings } from "./general/general-settings";
import { TeamMembersPage } from "./people/team-members-page";
import type { SettingsSectionId } from "./sections";
import { UsageSettingsPage } from "./usage/usage-settings-page";

const BackupsSection = lazy(() => import("@/backups").then(({ BackupsSection }) => ({ default: BackupsSection })));
const RemoteAccessSection = lazy(() =>
  import("@/remote-access").then(({ RemoteAccessSection }) => ({ default: RemoteAccessSection })),
);
const WorkspacesSection = lazy(() =>
  import("@/remote-access").then(({ WorkspacesSection }) => ({ default: WorkspacesSection })),
);
const ComputersSettingsPage = lazy(() =>
  import("@/computers").then(({ ComputersSettingsPage }) => ({ default: ComputersSettingsPage })),
);
const FleetSettingsPage = lazy(() =>
  import("@/server-workspaces").then(({ FleetSettingsPage }) => ({ default: FleetSettingsPage })),
);
const OrganizationSettings = lazy(() =>
  import("@/organization").then(({ OrganizationSettings }) => ({ default: OrganizationSettings })),
);

/** The content of each section. Every section that `offeredSections` can return needs an entry. */
export const PANELS: Readonly<Partial<Record<SettingsSectionId, ComponentType>>> = {
  general: GeneralSettings,
  appearance: AppearanceSettings,
  experimental: ExperimentalSettings,
  usage: UsageSettingsPage,
  people: TeamMembersPage,
  connections: ConnectionsSettings,
  engines: EnginesSettingsPage,
  companion: RemoteAccessSection,
  zoravarWorkspaces: WorkspacesSection,
  computer: ComputersSettingsPage,
  workspaces: FleetSettingsPage,
  organization: OrganizationSettings,
  backups: BackupsSection,
};
