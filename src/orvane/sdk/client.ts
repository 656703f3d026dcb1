import { configureZendrel, type ZendrelConfig } from "./configuration";
import { accountInvites, accounts, validateToken } from "./platform/accounts";
import { github } from "./platform/github";
import { projectFacade } from "./platform/project";
import { projects } from "./platform/projects";
import { transcribe } from "./platform/transcribe";
import { currentRuntimeClient } from "./runtime/runtime-client";
import { sessionFacade } from "./session/session-handle";

export type ZendrelOptions = Pick<ZendrelConfig, "backendUrl" | "getToken"> & Partial<ZendrelConfig>;

/** The client of the platform and of the agents' runtimes. All clients of a page share one configuration. */
export function createZendrel(options: ZendrelOptions) {
  configureZendrel(options);
  return {
    config: options,
    accounts,
    accountInvites,
    projects,
    project: projectFacade,
    session: sessionFacade,
    github,
    transcribe,
    validateToken,
    /** The agent runtime of the session that was readied last. */
    runtime: currentRuntimeClient,
  };
}

export type ZendrelClient = ReturnType<typeof createZendrel>;

declare global {
  interface Window {
    /** Offered only by a start for tests. */
    orvaneSdk?: ZendrelClient;
  }
}
