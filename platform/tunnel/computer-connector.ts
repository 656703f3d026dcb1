import { setTimeout as wait } from "node:timers/promises";
import { parseSessionExecution } from "@shared/this-pc/session-execution";
import { isTunnelMethod, TUNNEL_METHODS } from "@shared/this-pc/tunnel-methods";
import { z } from "zod";
import type { CallingThread, ConnectorCall, ConnectorHandler } from "../connectors/bot-connectors";
import { isAbsolutePath, type NeededPermission, neededPermission, permissionsCover } from "./needed-permission";
import type { PermissionRequests } from "./permission-requests";
import type { Tunnel, Tunnels } from "./tunnels";
import type { WorkerConnections } from "./worker-connections";
import { TunnelError, type WorkerCall } from "./worker-link";

/**
 * How long to retry a call after the user has allowed a folder, and the retry interval. The worker may learn of the
 * permission a little later.
 */
const ALLOWED_MS = 5000;
const RETRY_MS = 200;

const toolCall = z.object({
  tool: z.string(),
  args: z.looseObject({ thread: z.string().optional(), actionId: z.string().min(1).optional() }),
});

export interface ComputerAccess {
  readonly tunnels: Tunnels;
  readonly workers: WorkerConnections;
  readonly requests: PermissionRequests;
  /** Returns the tunnel ids of the computers that a bot's connector lists. */
  readonly tunnelIdsOf: (projectId: string) => readonly string[];
  readonly metadataOf: (sessionId: string) => unknown;
  /** Whether other people can prompt the thread's bot in a room. */
  readonly isSharedInRoom: (sessionId: string) => boolean;
}

/**
 * Handles a bot's calls to its user's computer. The thread must work on that computer, and the user must have given
 * permission. If permission is missing, the user is asked on the computer and the call waits.
 */
export function computerConnector(access: ComputerAccess): ConnectorHandler {
  const { tunnels, workers, requests, tunnelIdsOf, metadataOf, isSharedInRoom } = access;
  return (...call) => run(...call).catch(rethrowWithCode);

  async function run(...[thread, call, { allow, signal }]: Parameters<ConnectorHandler>): Promise<unknown> {
    const { computer } = parseArguments(z.object({ computer: z.string() }), call);
    findTunnel(thread, computer);
    const platform = workers.platformOf(computer) ?? "";
    const { needs, ...checked } = checkCall(call, thread.sessionId, platform);
    const start = Date.now();
    await allow();
    // Look up the tunnel for each use, because everything may have changed while the user decided.
    const callWorker = () =>
      workers.call(findTunnel(thread, computer), { ...checked, waitedMs: Date.now() - start }, signal);
    if (!needs) return callWorker();
    const { capabilities, permissions, name } = findTunnel(thread, computer);
    if (!capabilities.includes(needs.capability)) throw new TunnelError("UNSUPPORTED", `${name} doesn't offer this`);
    if (needs.path !== undefined && !isAbsolutePath(needs.path, platform)) {
      throw new TunnelError("INVALID_ARGUMENTS", `"${needs.path}" is not an absolute path`);
    }
    const ask = () => askUser(thread, computer, needs, signal);
    if (!permissionsCover(permissions, needs, platform)) {
      await ask();
      return retryUntilShared(callWorker, signal);
    }
    try {
      return await callWorker();
    } catch (error) {
      // Ask again if the worker rejects the folder: permissions apply to all of the user's threads, but the worker also
      // checks which folders this thread may use.
      if (!isNotSharedError(error)) throw error;
      await ask();
      return retryUntilShared(callWorker, signal);
    }
  }

  function findTunnel({ projectId, sessionId, ownerId }: CallingThread, tunnelId: string): Tunnel {
    const tunnel = tunnels.findOwn(tunnelId, ownerId);
    if (!tunnel || !tunnelIdsOf(projectId).includes(tunnelId)) {
      throw new Error("This bot can't use that computer. Choose This PC for this thread again");
    }
    const place = parseSessionExecution(metadataOf(sessionId));
    if (place?.target === "computer" && place.tunnelId === tunnelId) {
      if (!isSharedInRoom(sessionId)) return tunnel;
      throw new Error(
        `This thread is in a room with other people, so it can't reach ${tunnel.name}. Take it out of the room first`,
      );
    }
    throw new Error(`This thread doesn't work on ${tunnel.name}. To change that, choose This PC for it`);
  }

  async function askUser(
    { sessionId }: CallingThread,
    tunnelId: string,
    { capability, scope }: NeededPermission,
    signal: AbortSignal,
  ): Promise<void> {
    const isAllowed = await requests.ask(tunnelId, { sessionId, capability, requestedScope: scope }, signal);
    if (!isAllowed) throw new Error("You did not allow this on your computer");
  }
}

/** Rethrows an error with its code added to the message, because agents use the code to decide what to do next. */
function rethrowWithCode(error: unknown): never {
  if (error instanceof TunnelError) throw new Error(`${error.message} (${error.code})`, { cause: error });
  throw error;
}

function checkCall(
  { action, args }: ConnectorCall,
  thread: string,
  platform: string,
): WorkerCall & { readonly needs: NeededPermission | undefined } {
  if (!isTunnelMethod(action)) throw new Error(`My Computer has no action "${action}"`);
  const schema: z.ZodType = TUNNEL_METHODS[action];
  const parsed = parseArguments(schema, { action, args });
  const call = { method: action, args: parsed, thread };
  if (action !== "zoravar.cua.call") return { ...call, needs: neededPermission(call, platform) };
  const { tool, args: input } = parseArguments(toolCall, { action, args });
  if (input.thread !== undefined && input.thread !== thread) {
    throw new Error(`This is not the thread ${input.thread}. Pass "thread": "${thread}" in the arguments of ${tool}`);
  }
  const needs = neededPermission({ method: action, tool, args: input }, platform);
  return { ...call, ...(input.actionId && { actionId: input.actionId }), needs };
}

function parseArguments<Arguments>(
  schema: z.ZodType<Arguments>,
  { action, args }: Pick<ConnectorCall, "action" | "args">,
): Arguments {
  const parsed = schema.safeParse(args);
  if (parsed.success) return parsed.data;
  throw new Error(`${action} can't use these arguments. ${z.prettifyError(parsed.error)}`);
}

/** Retries a call until the worker knows the folder that the user has just allowed. */
async function retryUntilShared(run: () => Promise<unknown>, signal: AbortSignal): Promise<unknown> {
  const deadline = Date.now() + ALLOWED_MS;
  for (;;) {
    try {
      return await run();
    } catch (error) {
      if (!isNotSharedError(error) || Date.now() > deadline) throw error;
      await wait(RETRY_MS, undefined, { signal });
    }
  }
}

function isNotSharedError(error: unknown): boolean {
  return error instanceof TunnelError && error.code === "NOT_SHARED";
}
