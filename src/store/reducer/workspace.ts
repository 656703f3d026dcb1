import { reuseUnchanged } from "@/lib/records/structural-sharing";
import type { Changes } from "./changes";

/** Workspace-wide data: engines, configuration, team names and connection status. */
export const workspaceChanges = {
  instances: (state, { instances }) => ({ ...state, instances: reuseUnchanged(state.instances, instances) }),
  configStatus: (state, { config }) => ({ ...state, config: reuseUnchanged(state.config, config) }),
  sections: (state, { sections }) => ({ ...state, sections: reuseUnchanged(state.sections, sections) }),
  connected: (state, { value }) => ({ ...state, connected: value }),
} satisfies Changes;
