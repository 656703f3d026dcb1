import { ignored } from "@shared/errors/ignored";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { sandboxFetch } from "./sandbox-fetch";

export interface RuntimeHealth {
  /** The HTTP status of the health check; 0 if no runtime is known. */
  readonly status: number;
  readonly ok: boolean;
  readonly health: unknown;
  readonly body: string;
}

export async function readRuntimeHealth(runtimeUrl: string | undefined, request?: RequestInit): Promise<RuntimeHealth> {
  if (!runtimeUrl) return { status: 0, ok: false, health: null, body: "" };
  const response = await sandboxFetch(`${runtimeUrl}/zendrel/health`, request, { retryOnAuthError: false });
  const body = await response.text().catch(ignored("the status then describes the error", ""));
  return { status: response.status, ok: response.ok, health: tryParseJson(body) ?? null, body };
}

const claudeStatus = z.looseObject({
  login: z
    .looseObject({ engineReady: z.boolean().optional().catch(undefined) })
    .optional()
    .catch(undefined),
});

export type ClaudeAuthStatus = z.infer<typeof claudeStatus>;

/** Whether the user's Claude subscription is signed in on a thread's computer. */
export async function readClaudeAuthStatus(runtimeUrl: string): Promise<ClaudeAuthStatus> {
  const base = runtimeUrl.replace(/\/+$/, "");
  if (!base) throw new Error("No active sandbox runtime — start or resume a session first");
  const response = await sandboxFetch(`${base}/zendrel/claude-auth/status`);
  const text = await response.text().catch(ignored("the status then describes the error", ""));
  const body = tryParseJson(text);
  const failure = "Could not read Claude sign-in status";
  if (!response.ok) {
    const reason = errorBodySchema.safeParse(body).data;
    const detail = reason?.error || reason?.message || text.slice(0, 200);
    throw new Error(detail ? `${failure}: ${detail}` : failure);
  }
  const status = claudeStatus.safeParse(body);
  if (status.success) return status.data;
  throw new Error(
    `${failure}: this session's workspace did not answer the Claude sign-in. It may still be updating; start a new ` +
      "session, or try again in a few minutes.",
  );
}

const errorBodySchema = z.object({ error: z.string().optional(), message: z.string().optional() });
