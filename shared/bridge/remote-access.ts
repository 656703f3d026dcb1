import { z } from "zod";

/**
 * What the shell returns about reaching this computer from other devices, reaching other workspaces from this computer,
 * and sharing it with them. A shell may leave out what it does not support: the schemas fill in the empty value.
 */

/** Marks a pairing token. 43 base64url characters follow. */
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
  /** In milliseconds since the epoch. */
  lastSeenAt: z.number().catch(0),
  /** Whether the device may view and control this computer's screen. */
  cloudZoravarAccess: flag,
});

export type PairedDevice = z.infer<typeof pairedDeviceSchema>;

/** The service that other devices of the user connect to. */
export const companionStateSchema = z.object({
  enabled: z.boolean(),
  error: z
    .string()
    .nullish()
    .transform((value) => value ?? null),
  /** The port of the Wi-Fi, Bonjour and Tailscale addresses. */
  port: z.number().int().default(8810),
  keepAwake: flag,
  /** Where it can be reached. One malformed entry must not hide the others, so each is validated when it is used. */
  endpoints: z
    .array(z.unknown())
    .nullish()
    .transform((values) => values ?? []),
  /** This computer's name in the user's Tailscale network. */
  tailnetName: text,
  /** This computer's Tailscale address. */
  tailscale: text,
  /** The host names of this computer. */
  hosts: texts,
  /** This computer's address in the local network. */
  lan: text,
  /** Further local addresses. */
  addresses: texts,
  /** Bonjour. */
  discovery: z
    .object({ advertising: flag, name: text })
    .nullish()
    .transform((value) => value ?? { advertising: false, name: "" }),
  /** The open pairing. The pairing rules check its fields. */
  pairing: z
    .object({ token: z.string(), code: z.string(), expiresAt: z.unknown() })
    .nullish()
    .transform((value) => value ?? null),
  /** An uncompressed P-256 point in base64url. */
  secretPublicKey: text,
  devices: z.array(pairedDeviceSchema),
});

export type CompanionState = z.infer<typeof companionStateSchema>;

/** The account that gives this computer an address on the internet. */
export const companionAccountStateSchema = z.object({
  available: z.boolean(),
  status: z.enum(["signed-out", "unavailable", "error", "ready", "connecting"]),
  email: z.string().optional(),
  /** Explains "error" or "signed-out". */
  message: z.string().optional(),
});

export type CompanionAccountState = z.infer<typeof companionAccountStateSchema>;

/** Whether this window shows the workspace of another computer, and whose. */
export const remoteClientStateSchema = z.object({
  active: z.boolean(),
  serverName: z.string().optional(),
  endpoint: z.string().optional(),
});

export type RemoteClientState = z.infer<typeof remoteClientStateSchema>;

const savedWorkspaceSchema = z.object({ id: z.string(), name: z.string(), origin: z.string() });

export type SavedWorkspace = z.infer<typeof savedWorkspaceSchema>;

/** The workspaces that this window can switch to. The id of this computer's own is "local"; it is not listed. */
export const savedWorkspacesStateSchema = z.object({
  activeId: z.string(),
  environments: z.array(savedWorkspaceSchema),
  localOrigin: text,
  remote: flag,
});

type SavedWorkspacesState = z.infer<typeof savedWorkspacesStateSchema>;

/** The response to adding a workspace. An empty one also means success. */
export const workspaceAddedSchema = z.object({ ok: z.boolean(), error: z.string().optional() }).nullish();

type WorkspaceAdded = z.infer<typeof workspaceAddedSchema>;

const sharedFolderSchema = z.object({ id: z.string(), name: z.string(), path: z.string(), write: flag });

export type SharedFolder = z.infer<typeof sharedFolderSchema>;

/** The response to a folder dialog; nothing if the user closed it. */
export const chosenFolderSchema = sharedFolderSchema.nullish();

/** What the bots of one saved workspace may use of this computer. */
export const accessGrantSchema = z.object({
  enabled: flag,
  /** Whether the workspace is connected to this computer. */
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

/** Every call returns the whole state; null if there is no companion. */
export interface CompanionBridge {
  readonly state: Invoke<CompanionState | null>;
  readonly start: Invoke<CompanionState>;
  readonly stop: Invoke<CompanionState>;
  /** Looks for Tailscale again. */
  readonly refreshTailscale: Invoke<CompanionState>;
  readonly keepAwake: Invoke<CompanionState, [enabled: boolean]>;
  /** Opens a new pairing, or closes the one with the expected token. */
  readonly pairing: Invoke<CompanionState, [open: boolean, expectedToken?: string]>;
  /** Sets whether a device may view and control this computer's screen. */
  readonly cloudZoravar: Invoke<CompanionState, [deviceId: string, allowed: boolean]>;
  readonly revoke: Invoke<CompanionState, [deviceId: string]>;
}

/** Every call returns the whole state; null if there is no companion. */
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
  /** Makes this app a client of another computer. Restarts it. */
  readonly pair: Invoke<unknown, [endpoint: string, code: string]>;
  readonly disconnect: Invoke<unknown>;
}

export interface SavedWorkspacesBridge {
  readonly state: Invoke<SavedWorkspacesState>;
  readonly switch: Invoke<unknown, [id: string]>;
  readonly addFromLink: Invoke<WorkspaceAdded, [link: string, name?: string]>;
  readonly forget: Invoke<unknown, [id: string]>;
  /** Emits the id of a saved workspace whose settings the user opened elsewhere. */
  readonly onOpenSettings: (listener: (workspaceId: string | undefined) => void) => () => void;
}

export interface ComputerSharingBridge {
  readonly state: Invoke<AccessGrant, [workspaceId: string]>;
  readonly chooseFolder: Invoke<SharedFolder | null | undefined>;
  /** A shell that does not share returns nothing. */
  readonly save: Invoke<AccessGrant | null | undefined, [workspaceId: string, grant: AccessGrantRequest]>;
  readonly revoke: Invoke<AccessGrant | null | undefined, [workspaceId: string]>;
}
