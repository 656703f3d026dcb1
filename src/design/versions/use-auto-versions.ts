import type { DesignVersion } from "@shared/bridge/design";
import { useEffect, useRef, useState } from "react";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import type { DesignSession } from "../model/session";
import { saveVersion } from "./save-restore";

const AUTO_VERSION_INTERVAL_MS = 5 * 60_000;
/**
 * The delay after an agent's run before a version is saved, in milliseconds. The agent may start another run
 * immediately.
 */
const AGENT_VERSION_DELAY_MS = 1_500;

/**
 * Saves versions while a design is open: on opening, every few minutes, on closing, and before and after each run of an
 * agent. `agentRun` is null unless an agent is running. Returns a counter that increases with each saved version.
 */
export function useAutoVersions(session: DesignSession, agentRun: unknown): number {
  const [revision, setRevision] = useState(0);
  const isAgentRunning = agentRun !== null;
  const wasAgentRunning = useRef(false);

  useEffect(() => {
    const saveAutoVersion = () => saveInBackground(session, "auto", setRevision);
    saveAutoVersion();
    const timer = setInterval(saveAutoVersion, AUTO_VERSION_INTERVAL_MS);
    return () => {
      clearInterval(timer);
      saveAutoVersion();
    };
  }, [session]);

  useEffect(() => {
    if (isAgentRunning === wasAgentRunning.current) return undefined;
    wasAgentRunning.current = isAgentRunning;
    if (isAgentRunning) {
      saveInBackground(session, "auto", setRevision);
      return undefined;
    }
    const timer = setTimeout(() => saveInBackground(session, "agent", setRevision), AGENT_VERSION_DELAY_MS);
    return () => clearTimeout(timer);
  }, [session, isAgentRunning]);

  return revision;
}

/** Saves a version. A failure is only logged, because the user did not request the version. */
function saveInBackground(
  session: DesignSession,
  kind: DesignVersion["kind"],
  setRevision: (update: (revision: number) => number) => void,
): void {
  saveVersion(session, { kind }).then(
    (version) => version && setRevision((revision) => revision + 1),
    (error: unknown) => console.warn("[design] couldn't save a version:", bridgeErrorText(error)),
  );
}
