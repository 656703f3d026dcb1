import { z } from "zod";
import { SdkApiError, SessionStartError } from "../errors";
import { reconnectRuntimeEvents } from "../events/subscribe";
import { isFreshSession } from "../platform/fresh-sessions";
import { QUIET, sdkRest } from "../rest/rest";
import { getClientForUrl } from "../runtime/runtime-client";
import { cacheSessionRuntime } from "../runtime/session-runtimes";

const startSchema = z.looseObject({
  /** The start's progress. "provisioning" and "starting" lead to "ready"; any other stage is final. */
  stage: z.string().catch("unknown"),
  retriable: z.boolean().catch(false),
  sandbox: z
    .looseObject({ external_id: z.string().min(1).optional().catch(undefined) })
    .optional()
    .catch(undefined),
  opencode_session_id: z.string().min(1).optional().catch(undefined),
});

/** The progress of starting a session's sandbox and its agent. */
export type SessionStart = z.infer<typeof startSchema>;

/**
 * Starts a session, or joins a start in progress, and waits up to `waitMs` for it. Returns null after a transient
 * error; rejects with `SessionStartError` after a permanent one.
 */
export async function startSession(project: string, session: string, waitMs = 0): Promise<SessionStart | null> {
  const wait_ms = waitMs > 0 ? Math.floor(waitMs) : undefined;
  const path = `/projects/${project}/sessions/${session}/start`;
  try {
    const start = startSchema.parse(await sdkRest.post(path, {}, { ...QUIET, query: { wait_ms } }));
    const { stage, sandbox, opencode_session_id: opencodeSessionId } = start;
    if (stage === "ready" && sandbox?.external_id && opencodeSessionId) {
      const { runtimeUrl } = cacheSessionRuntime(project, session, opencodeSessionId, sandbox.external_id);
      reconnectRuntimeEvents(getClientForUrl(runtimeUrl));
    }
    return start;
  } catch (error) {
    const permanent = permanentError(error);
    if (permanent && !(permanent.status === 404 && isFreshSession(session))) throw permanent;
    return null;
  }
}

function permanentError(error: unknown): SessionStartError | undefined {
  if (!(error instanceof Error)) return undefined;
  const status = "status" in error && typeof error.status === "number" ? error.status : 0;
  if (status < 400 || status > 499 || status === 408 || status === 429) return undefined;
  const code = error instanceof SdkApiError ? error.code : undefined;
  return new SessionStartError(error.message || "Unable to start this session", status, code);
}
