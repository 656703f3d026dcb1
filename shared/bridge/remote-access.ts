import { z } from "zod";

/**
 * Schemas of the shell's responses about remote access: other devices that connect to this computer, other workspaces
 * that this window can show, and what their bots may use of this computer. A shell may omit what it does not support;
 * the schemas then fill in empty values.
 */

/** The prefix of a pairing token, which 43 base64url characters follow. */
export const PAIRING_TOKEN_PREFIX = "pair_";

const text = z
  .string()
  .nullish()
  .transform((value) => value ?? "");

const texts = z
  .array(z.string())
  .nullish()
  .transform((values) => values ?? []);

const flag = z
  .boolean()
  .nullish()
  .transform((value) => value ?? false);

const pairedDeviceSchema = z.object({
  id: z.string(),
  name: z.string(),
  /** When the device last connected, in milliseconds since the epoch. */
  lastSeenAt: z.number().catch(0),
  /** Whether the device may view and control this computer's screen. */
  cloudZoravarAccess: flag,
});

export type PairedDevice = z.infer<typeof pairedDeviceSchema>;

/** The state of the companion: the service on this computer that the user's other devices connect to. */
export const companionStateSchema = z.object({
  enabled: z.boolean(),
  error: z
    .string()
    .nullish()
    .transform((value) => value ?? null),
  /** The port that the Wi-Fi, Bonjour and Tailscale addresses share. */
  port: z.number().int().default(8810),
  keepAwake: flag,
  /**
   * The URLs at which devices can reach this computer. Each is validated only when it is used, so that a malformed one
   * does not invalidate the others.
   */
  endpoints: z
    .array(z.unknown())
    .nullish()
    .transform((values) => values ?? []),
  /** This computer's name in the user's Tailscale network. */
  tailnetName: text,
  /** This computer's Tailscale address. */
  tailscale: text,
  hosts: texts,
  /** This computer's address in the local network. */
  lan: text,
  /** Additional local addresses of this computer. */
  addresses: texts,
  /** The state of Bonjour, which announces this computer in the local network. */
  discovery: z
    .object({ advertising: flag, name: text })
    .nullish()
    .transform((value) => value ?? { advertising: false, name: "" }),
  /** The pairing that is open for a new device. Its fields are validated where the pairing is shown. */
  pairing: z
    .object({ token: z.string(), code: z.string(), expiresAt: z.unknown() })
    .nullish()
    .transform((value) => value ?? null),
  /** An uncompressed P-256 public key, in base64url. */
  secretPublicKey: text,
  devices: z.array(pairedDeviceSchema),
});

export type CompanionState = z.infer<typeof companionStateSchema>;

/** The account through which this computer is reachable over the internet. */
export const companionAccountStateSchema = z.object({
  available: z.boolean(),
  status: z.enum(["signed-out", "unavailable", "error", "ready", "connecting"]),
  email: z.string().optional(),
  /** An explanation of the status "error" or "signed-out". */
  message: z.string().optional(),
});

export type CompanionAccountState = z.infer<typeof companionAccountStateSchema>;

/** Whether this window shows the workspace of another computer, and of which one. */
export const remoteClientStateSchema = z.object({
  active: z.boolean(),
  serverName: z.string().optional(),
  endpoint: z.string().optional(),
});

export type RemoteClientState = z.infer<typeof remoteClientStateSchema>;

const savedWorkspaceSchema = z.object({ id: z.string(), name: z.string(), origin: z.string() });

export type SavedWorkspace = z.infer<typeof savedWorkspaceSchema>;

/**
 * The saved workspaces that this window can switch to. This computer's own workspace has the id "local" and is not
 * listed.
 */
export const savedWorkspacesStateSchema = z.object({
  activeId: z.string(),
  environments: z.array(savedWorkspaceSchema),
  localOrigin: text,
  remote: flag,
});

type SavedWorkspacesState = z.infer<typeof savedWorkspacesStateSchema>;

/** The response to adding a workspace. An empty response also means success. */
export const workspaceAddedSchema = z.object({ ok: z.boolean(), error: z.string().optional() }).nullish();

type WorkspaceAdded = z.infer<typeof workspaceAddedSchema>;

const sharedFolderSchema = z.object({ id: z.string(), name: z.string(), path: z.string(), write: flag });

export type SharedFolder = z.infer<typeof sharedFolderSchema>;

/** The folder that the user picked in a dialog; null or undefined if they closed it. */
export const chosenFolderSchema = sharedFolderSchema.nullish();

/** What the bots of one saved workspace may use on this computer. */
export const accessGrantSchema = z.object({
  enabled: flag,
  /** Whether the saved workspace is connected to this computer. */
  connected: flag,
  folders: z
    .array(sharedFolderSchema)
    .nullish()
    .transform((values) => values ?? []),
  terminal: flag,
  computer: flag,
  error: z.string().optional(),
});

export type AccessGrant = z.infer<typeof accessGrantSchema>;

export type AccessGrantRequest = Pick<AccessGrant, "folders" | "terminal" | "computer">;

type Invoke<Result, Parameters extends readonly unknown[] = []> = (...parameters: Parameters) => Promise<Result>;

/** Controls the companion. Every method resolves to its whole new state, or to null if there is no companion. */
export interface CompanionBridge {
  readonly state: Invoke<CompanionState | null>;
  readonly start: Invoke<CompanionState>;
  readonly stop: Invoke<CompanionState>;
  /** Checks again whether Tailscale is available. */
  readonly refreshTailscale: Invoke<CompanionState>;
  readonly keepAwake: Invoke<CompanionState, [enabled: boolean]>;
  /** Opens a new pairing, or closes the one with the expected token. */
  readonly pairing: Invoke<CompanionState, [open: boolean, expectedToken?: string]>;
  /** Sets whether a device may view and control this computer's screen. */
  readonly cloudZoravar: Invoke<CompanionState, [deviceId: string, allowed: boolean]>;
  readonly revoke: Invoke<CompanionState, [deviceId: string]>;
}

/**
 * Controls the companion's account. Every method resolves to its whole new state, or to null if there is no companion.
 */
export interface CompanionAccountBridge {
  readonly state: Invoke<CompanionAccountState | null>;
  readonly requestCode: Invoke<CompanionAccountState, [email: string]>;
  readonly verifyCode: Invoke<CompanionAccountState, [email: string, code: string]>;
  readonly retry: Invoke<CompanionAccountState>;
  readonly signOut: Invoke<CompanionAccountState>;
}

export interface RemoteClientBridge {
  readonly active?: boolean;
  readonly state: Invoke<RemoteClientState>;
  /** Connects this app to another computer as its client, then restarts the app. */
  readonly pair: Invoke<unknown, [endpoint: string, code: string]>;
  readonly disconnect: Invoke<unknown>;
}

export interface SavedWorkspacesBridge {
  readonly state: Invoke<SavedWorkspacesState>;
  readonly switch: Invoke<unknown, [id: string]>;
  readonly addFromLink: Invoke<WorkspaceAdded, [link: string, name?: string]>;
  readonly forget: Invoke<unknown, [id: string]>;
  /**
   * Emits when the shell asks the page to open the workspace settings. With an id, they show what that workspace may
   * access on this computer. This app's own shell never emits it.
   */
  readonly onOpenSettings: (listener: (workspaceId: string | undefined) => void) => () => void;
}

export interface ComputerSharingBridge {
  readonly state: Invoke<AccessGrant, [workspaceId: string]>;
  readonly chooseFolder: Invoke<SharedFolder | null | undefined>;
  /** Saves what a workspace may use. Resolves to undefined if the shell does not support sharing. */
  readonly save: Invoke<AccessGrant | null | undefined, [workspaceId: string, grant: AccessGrantRequest]>;
  readonly revoke: Invoke<AccessGrant | null | undefined, [workspaceId: string]>;
}
