import type {
  AccessGrant,
  ComputerSharingBridge,
  RemoteClientBridge,
  SavedWorkspace,
  SavedWorkspacesBridge,
} from "@shared/bridge/remote-access";
import type { ScriptedCalls } from "./scripted-calls";

const LOCAL_ID = "local";

/** The folders that the simulated folder dialog returns, one after another. */
const FOLDERS = ["household", "recipes"];

const NOT_SHARED: AccessGrant = { enabled: false, connected: false, folders: [], terminal: false, computer: false };

/**
 * Simulates the desktop shell's access to workspaces on other computers, and the sharing of this computer with them.
 */
export class ScriptedWorkspaces {
  readonly remoteClient: RemoteClientBridge;
  readonly environments: SavedWorkspacesBridge;
  readonly computerSharing: ComputerSharingBridge;

  #server: { readonly serverName: string; readonly endpoint: string } | undefined;
  #activeId = LOCAL_ID;
  #workspaces: readonly SavedWorkspace[] = [];
  #chosenFolders = 0;
  readonly #grants = new Map<string, AccessGrant>();
  readonly #settingsListeners = new Set<(workspaceId: string | undefined) => void>();

  constructor(calls: ScriptedCalls) {
    this.remoteClient = {
      active: false,
      state: () =>
        calls.runRead("zoravar-remote:state", () => ({ active: this.#server !== undefined, ...this.#server })),
      pair: (endpoint) =>
        calls.runChange("zoravar-remote:pair", () => {
          this.#server = { serverName: "Studio PC", endpoint };
        }),
      disconnect: () =>
        calls.runChange("zoravar-remote:disconnect", () => {
          this.#server = undefined;
        }),
    };
    this.environments = {
      state: () =>
        calls.runRead("environments:state", () => ({
          activeId: this.#activeId,
          environments: [...this.#workspaces],
          localOrigin: location.origin,
          remote: this.#activeId !== LOCAL_ID,
        })),
      switch: (id) =>
        calls.runChange("environments:switch", () => {
          this.#activeId = id;
        }),
      addFromLink: (link, name) => calls.runChange("environments:add-from-link", () => this.#addWorkspace(link, name)),
      forget: (id) =>
        calls.runChange("environments:forget", () => {
          this.#workspaces = this.#workspaces.filter((workspace) => workspace.id !== id);
          this.#grants.delete(id);
          if (this.#activeId === id) this.#activeId = LOCAL_ID;
        }),
      onOpenSettings: (listener) => {
        this.#settingsListeners.add(listener);
        return () => this.#settingsListeners.delete(listener);
      },
    };
    this.computerSharing = {
      state: (id) => calls.runRead("sharing:state", () => this.#grants.get(id) ?? NOT_SHARED),
      chooseFolder: () =>
        calls.runChange("sharing:folder", () => {
          const name = FOLDERS[this.#chosenFolders++ % FOLDERS.length] ?? "";
          const path = `/home/mara/projects/${name}`;
          return { id: path, name, path, write: false };
        }),
      save: (id, choices) =>
        calls.runChange("sharing:save", () => this.#changeGrant(id, { ...choices, enabled: true })),
      revoke: (id) => calls.runChange("sharing:revoke", () => this.#changeGrant(id, NOT_SHARED)),
    };
  }

  get saved(): readonly SavedWorkspace[] {
    return this.#workspaces;
  }

  /** Simulates that the user opens a workspace's settings from another part of the shell. */
  openSettings(workspaceId: string): void {
    for (const listener of this.#settingsListeners) listener(workspaceId);
  }

  setConnected(workspaceId: string, connected: boolean): void {
    this.#changeGrant(workspaceId, { connected });
  }

  #addWorkspace(link: string, name: string | undefined) {
    const url = URL.canParse(link) ? new URL(link) : undefined;
    if (url?.protocol !== "https:") return { ok: false, error: "Enter the HTTPS address of your workspace." };
    const added = { id: crypto.randomUUID(), name: name || url.hostname, origin: url.origin };
    this.#workspaces = [...this.#workspaces.filter(({ origin }) => origin !== url.origin), added];
    return { ok: true };
  }

  #changeGrant(id: string, changes: Partial<AccessGrant>): AccessGrant {
    const grant = { ...NOT_SHARED, ...this.#grants.get(id), ...changes };
    this.#grants.set(id, grant);
    return grant;
  }
}
