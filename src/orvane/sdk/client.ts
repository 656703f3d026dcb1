import { reasonOf } from "@shared/errors/reason";
import { configureZendrel, type ZendrelConfig } from "./configuration";
import { accountInvites, accounts, validateToken } from "./platform/accounts";
import { billing } from "./platform/billing";
import { connectorTools, connectStatus } from "./platform/connectors";
import { github } from "./platform/github";
import { marketplace } from "./platform/marketplace";
import { projectFacade } from "./platform/project";
import { projects } from "./platform/projects";
import { sandboxShares } from "./platform/sandbox-shares";
import { sdkRest } from "./rest/rest";
import { currentRuntimeClient } from "./runtime/runtime-client";
import { sessionFacade } from "./session/session-handle";

export type ZendrelOptions = Pick<ZendrelConfig, "backendUrl" | "getToken"> & Partial<ZendrelConfig>;

/** Creates the client for the platform and the agent runtimes. All clients in a page share one configuration. */
export function createZendrel(options: ZendrelOptions) {
  configureZendrel(options);
  return {
    config: options,
    accounts,
    accountInvites,
    projects,
    project: projectFacade,
    session: sessionFacade,
    connectors: connectorTools(),
    connectStatus,
    github,
    marketplace,
    billing,
    sandboxShares,
    transcribe,
    validateToken,
    /** Returns the runtime client of the session that became ready most recently. */
    runtime: currentRuntimeClient,
  };
}

export type ZendrelClient = ReturnType<typeof createZendrel>;

declare global {
  interface Window {
    /** The SDK client. It is exposed only if the app was started for tests. */
    orvaneSdk?: ZendrelClient;
  }
}

async function transcribe(audio: Blob): Promise<unknown> {
  const form = new FormData();
  form.set("audio_file", audio);
  try {
    return await sdkRest.upload("/transcription", form);
  } catch (error) {
    const status = error instanceof Error && "status" in error ? error.status : undefined;
    throw new Error(`Error transcribing audio: ${reasonOf(error)} (${status})`);
  }
}
