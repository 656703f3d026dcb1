import { codeSessionSchema, SESSION_KEY, type SessionResult } from "@shared/code/session";
import { RUNTIME_PATHS } from "@shared/runtime/protocol";
import { z } from "zod";
import { host } from "./host";
import type { Bot } from "./store";

export interface ThreadMessage {
  readonly id: string;
  readonly role: string;
  readonly text: string;
}

const RUNTIME_PORT = 8000;
const START_WAIT_MS = 30_000;
const START_ATTEMPTS = 6;
const MESSAGE_LIMIT = 500;

const botList = z.array(z.object({ project_id: z.string(), name: z.string(), status: z.string().nullish() }));
const tokenList = z.object({ tokens: z.array(z.object({ token_id: z.string(), name: z.string() })) });
const newToken = z.object({ token_id: z.string(), token: z.string() });
const started = z.object({
  stage: z.string(),
  sandbox: z.object({ external_id: z.string().nullish() }).nullish(),
  opencode_session_id: z.string().nullish(),
});
const part = z.object({ type: z.string(), text: z.string().optional(), synthetic: z.boolean().optional() });
const messageList = z.array(z.object({ info: z.object({ id: z.string(), role: z.string() }), parts: z.array(part) }));

export async function readSession() {
  return codeSessionSchema.safeParse(await host.invoke("orvane:secrets:get", SESSION_KEY)).data;
}

export async function listBots(): Promise<Bot[]> {
  const projects = botList.parse(await request("GET", "/projects"));
  return projects.filter(({ status }) => status !== "archived").map(({ project_id: id, name }) => ({ id, name }));
}

/**
 * The names of tokens that were requested without receiving a response, by bot id. Such a token may exist, so it is
 * revoked before another one is created.
 */
const unansweredTokens = new Map<string, string>();

export async function createAccessToken(projectId: string): Promise<z.infer<typeof newToken>> {
  const lost = unansweredTokens.get(projectId);
  if (lost) {
    const { tokens } = tokenList.parse(await request("GET", "/accounts/tokens"));
    for (const { name, token_id: id } of tokens) if (name === lost) await revokeAccessToken(id);
  }
  const name = `Orvane Code ${crypto.randomUUID().slice(0, 8)}`;
  unansweredTokens.set(projectId, name);
  const created = newToken.parse(await request("POST", "/accounts/tokens", { name, project_id: projectId }));
  unansweredTokens.delete(projectId);
  return created;
}

export async function revokeAccessToken(tokenId: string): Promise<void> {
  await request("DELETE", `/accounts/tokens/${tokenId}`);
}

/** Returns the messages of a thread. Wakes the thread's computer, which stores them. */
export async function readThread(project: string, session: string): Promise<ThreadMessage[]> {
  for (let attempt = 0; attempt < START_ATTEMPTS; attempt++) {
    const path = `/projects/${project}/sessions/${session}/start?wait_ms=${START_WAIT_MS}`;
    const { stage, sandbox, opencode_session_id: id } = started.parse(await request("POST", path, {}));
    if (stage === "provisioning" || stage === "starting") continue;
    if (!sandbox?.external_id || !id) break;
    const runtime = `/p/${sandbox.external_id}/${RUNTIME_PORT}`;
    const messages = messageList.parse(await request("GET", runtime + RUNTIME_PATHS.messages(id, MESSAGE_LIMIT)));
    return messages.map(({ info, parts }) => ({ ...info, text: textOf(parts) })).filter(({ text }) => text);
  }
  throw new Error("The thread's computer did not start.");
}

function textOf(parts: readonly z.infer<typeof part>[]): string {
  const written = parts.filter(({ type, synthetic }) => type === "text" && !synthetic);
  return written
    .map(({ text }) => text)
    .join("\n\n")
    .trim();
}

/**
 * Sends a request to the platform. If the session is rejected, asks the main page once to refresh it; this page never
 * uses the refresh token.
 */
async function request(method: string, path: string, body?: object): Promise<unknown> {
  const send = (token: string) =>
    host.invoke<{ status: number; body: unknown }>("orvane:platform:request", { method, path, token, body });
  const session = await readSession();
  if (!session) throw new Error("You are not signed in to Orvane.");
  let response = await send(session.accessToken);
  if (response.status === 401) {
    const refreshed = await host.invoke<SessionResult>("orvane-host:session", "refresh");
    if (refreshed.ok && refreshed.session) response = await send(refreshed.session.accessToken);
  }
  if (response.status < 300) return response.body;
  const reason = z.object({ message: z.string() }).safeParse(response.body).data?.message;
  throw new Error(reason ?? `Orvane responded with status ${response.status}.`);
}
