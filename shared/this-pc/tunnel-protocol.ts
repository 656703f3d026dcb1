import { z } from "zod";

/**
 * The tunnel: the WebSocket between the platform and the worker on a user's computer, over which bots work there.
 * Every message is one JSON text frame.
 *
 * The worker connects to its pairing's `apiUrl` (with the ws or wss scheme) and sends `hello` first. The platform
 * responds with `welcome` and may then send calls, also several at once. Each call gets exactly one `result` or `error`
 * with its id, also after a `cancel`. If the connection is lost, the worker goes on with its calls and sends their
 * outcomes over the next connection; the platform waits a few seconds for it. Receivers ignore messages that they cannot
 * parse.
 *
 * The platform sends a WebSocket ping every `TUNNEL_PING_MS`. Either side closes a connection on which it has heard
 * nothing for three times as long; the worker then connects again.
 */
export const TUNNEL_PING_MS = 10_000;

/** The longest frame, in bytes. Larger files are read in pieces; a larger result is an error of the code TOO_LARGE. */
export const TUNNEL_MAX_FRAME = 32 * 1024 * 1024;

/** The time that a call may take. The worker should respond before that, with an interim result if need be. */
export const TUNNEL_CALL_MS = 30_000;

/** The close codes after which the worker must not connect again with the same pairing by itself. */
export const TUNNEL_CLOSED = {
  /** The token is wrong, or the tunnel was deleted. */
  rejected: 4401,
  /** The same computer has opened a newer connection. */
  replaced: 4409,
} as const;

/** Screen, mouse and keyboard are "zoravar". */
export const tunnelCapability = z.enum(["filesystem", "shell", "zoravar"]);

export type TunnelCapability = z.infer<typeof tunnelCapability>;

const permissionRequest = z.object({
  requestId: z.string(),
  /** The thread whose bot needs the permission. */
  sessionId: z.string().optional(),
  capability: tunnelCapability,
  requestedScope: z.object({
    /** Folders, like `workingDir`. For one that does not exist, the worker passes on its nearest existing parent. */
    paths: z.array(z.string()).optional(),
    workingDir: z.string().optional(),
    /** Whole command lines, for display. */
    commands: z.array(z.string()).optional(),
  }),
});

export type TunnelPermissionRequest = z.infer<typeof permissionRequest>;

export const messageToWorker = z.discriminatedUnion("type", [
  z.object({ type: z.literal("welcome"), deviceName: z.string() }),
  z.object({
    type: z.literal("call"),
    id: z.string(),
    /** A key of `TUNNEL_METHODS`. */
    method: z.string(),
    args: z.unknown(),
    /** The thread whose bot is calling; missing when the user's own apps call. */
    thread: z.string().optional(),
    /** Calls with the same id act once: the later ones get the outcome of the first. */
    actionId: z.string(),
  }),
  /** The caller no longer waits for this call: end what it runs. */
  z.object({ type: z.literal("cancel"), id: z.string() }),
  /** The worker passes this on to the shell, which asks the user. The page sends the decision to the platform. */
  z.object({ type: z.literal("permission-request"), request: permissionRequest }),
]);

export type MessageToWorker = z.infer<typeof messageToWorker>;

export const messageToPlatform = z.discriminatedUnion("type", [
  z.object({
    type: z.literal("hello"),
    tunnelId: z.string(),
    token: z.string(),
    /** `process.platform` of the computer, which decides how its paths are read. */
    platform: z.string(),
    /** A random id of this run of the worker, by which the platform tells a lost connection from a new worker. */
    instance: z.string(),
  }),
  /** Repeats that the computer is there, on an open connection. */
  z.object({ type: z.literal("announce") }),
  z.object({ type: z.literal("result"), id: z.string(), result: z.unknown() }),
  z.object({
    type: z.literal("error"),
    id: z.string(),
    /** One of `TunnelErrorCode`, or a tool's own. */
    code: z.string(),
    /** For the agent and the user: what failed, and what to do next. */
    message: z.string(),
  }),
]);

export type MessageToPlatform = z.infer<typeof messageToPlatform>;

export type TunnelErrorCode =
  /** The path is outside the folders that this thread may use. The platform then asks the user for it. */
  | "NOT_SHARED"
  | "NOT_FOUND"
  /** The user pressed Stop on that computer or for this thread. */
  | "STOPPED"
  /** Another thread controls the screen. */
  | "BUSY"
  /** This computer does not have the method or tool, or the user has turned it off. */
  | "UNSUPPORTED"
  | "INVALID_ARGUMENTS"
  | "TOO_LARGE"
  | "CANCELLED"
  | "FAILED";
