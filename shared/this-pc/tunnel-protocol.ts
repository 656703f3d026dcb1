import { z } from "zod";

/**
 * The tunnel: the WebSocket between the platform and the worker on a user's computer, over which bots work there.
 * Every message is one JSON text frame.
 *
 * The worker connects to its pairing's `apiUrl` (with the ws or wss scheme) and sends `hello` first. The platform
 * responds with `welcome` and may then send calls, also several at once. Each call gets exactly one `result` or `error`
 * with its id, also after a `cancel`. If the connection is lost, the worker goes on with its calls and sends their
 * outcomes over the next connection; the platform waits a few seconds for it. An outcome may come twice, if the worker
 * does not know whether the platform has received it. Receivers ignore messages that they cannot parse.
 *
 * The platform sends a WebSocket ping every `TUNNEL_PING_MS`. Either side closes a connection on which it has heard
 * nothing for three times as long; the worker then connects again.
 */
export const TUNNEL_PING_MS = 10_000;

/**
 * The maximum size of a message, in bytes. Larger files are read in parts; any other larger result is replaced by the
 * error TOO_LARGE.
 */
export const TUNNEL_MAX_FRAME = 32 * 1024 * 1024;

/** The maximum duration of a call. The worker should respond earlier, if necessary with an interim result. */
export const TUNNEL_CALL_MS = 30_000;

/** The close codes after which the worker must not reconnect with the same pairing on its own. */
export const TUNNEL_CLOSED = {
  /** The token is invalid, or the tunnel was deleted. */
  rejected: 4401,
  /** The same computer opened a newer connection. */
  replaced: 4409,
} as const;

/** The permissions that a call can need. "zoravar" covers the screen, mouse and keyboard. */
export const tunnelCapability = z.enum(["filesystem", "shell", "zoravar"]);

export type TunnelCapability = z.infer<typeof tunnelCapability>;

const permissionRequest = z.object({
  requestId: z.string(),
  /** The thread whose bot needs the permission. */
  sessionId: z.string().optional(),
  capability: tunnelCapability,
  requestedScope: z.object({
    /**
     * The folders that the bot needs. If one of them or `workingDir` does not exist, the worker replaces it by its
     * nearest existing parent.
     */
    paths: z.array(z.string()).optional(),
    workingDir: z.string().optional(),
    /** The complete command lines, to show to the user. */
    commands: z.array(z.string()).optional(),
  }),
});

export type TunnelPermissionRequest = z.infer<typeof permissionRequest>;

export const messageToWorker = z.discriminatedUnion("type", [
  z.object({ type: z.literal("welcome"), deviceName: z.string() }),
  z.object({
    type: z.literal("call"),
    id: z.string(),
    /** The method's name, a key of `TUNNEL_METHODS`. */
    method: z.string(),
    args: z.unknown(),
    /** The thread whose bot is calling; undefined for calls from the user's own apps. */
    thread: z.string().optional(),
    /** Identifies the action. If several calls have the same id, the action runs once, and all receive its outcome. */
    actionId: z.string(),
    /**
     * How long the call waited for the user's permission, in milliseconds. The worker rejects a write if the user has
     * saved the file during that time.
     */
    waitedMs: z.number().optional(),
  }),
  /** Tells the worker that the caller no longer waits for this call, so that it ends what the call started. */
  z.object({ type: z.literal("cancel"), id: z.string() }),
  /**
   * A permission request. The worker forwards it to the shell, which asks the user. The page then sends the decision to
   * the platform.
   */
  z.object({ type: z.literal("permission-request"), request: permissionRequest }),
]);

export type MessageToWorker = z.infer<typeof messageToWorker>;

export const messageToPlatform = z.discriminatedUnion("type", [
  z.object({
    type: z.literal("hello"),
    tunnelId: z.string(),
    token: z.string(),
    /** The computer's `process.platform`, which determines how its paths are parsed. */
    platform: z.string(),
    /**
     * A random id of this run of the worker. It lets the platform distinguish a reconnecting worker from a restarted
     * one.
     */
    instance: z.string(),
  }),
  /** Confirms, on an open connection, that the computer is available. */
  z.object({ type: z.literal("announce") }),
  z.object({ type: z.literal("result"), id: z.string(), result: z.unknown() }),
  z.object({
    type: z.literal("error"),
    id: z.string(),
    /** A `TunnelErrorCode`, or an error code of the called tool. */
    code: z.string(),
    /** A message for the agent and the user: what failed, and what to do next. */
    message: z.string(),
  }),
]);

export type MessageToPlatform = z.infer<typeof messageToPlatform>;

export type TunnelErrorCode =
  /** The path is outside the folders that this thread may use. The platform then asks the user for permission. */
  | "NOT_SHARED"
  | "NOT_FOUND"
  /** The user pressed Stop on that computer or for this thread. */
  | "STOPPED"
  /** Another thread controls the screen. */
  | "BUSY"
  /** This computer does not support the method or tool, or the user has turned it off. */
  | "UNSUPPORTED"
  | "INVALID_ARGUMENTS"
  | "TOO_LARGE"
  | "CANCELLED"
  | "FAILED";
