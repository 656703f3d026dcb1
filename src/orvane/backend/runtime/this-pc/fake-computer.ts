import type { LocalComputerBridge } from "@shared/bridge/local-computer";
import { vi } from "vitest";

type Calls = readonly (readonly [member: string, ...parameters: readonly unknown[]])[];

/**
 * A fake of the shell's access to a paired computer, for tests. Set `state` and `folders` to change what it reports.
 */
export interface FakeComputer {
  readonly state: Record<string, unknown>;
  /** The approved folders. All other absolute paths exist but are not approved. */
  readonly folders: Set<string>;
  /** Whether the simulated user approves the folders that the shell asks about. */
  allowsFolders: boolean;
  /** The bridge calls that change something, in order. */
  readonly calls: Calls;
  /** Calls the listeners that the page has registered with `onState`, `onDeliver` or `onPermissionRequest`. */
  emit(event: "onState" | "onDeliver" | "onPermissionRequest", payload: unknown): void;
}

/** Simulates a desktop window on this computer. `vi.unstubAllGlobals` removes it. */
export function startFakeComputer(state: Record<string, unknown> = {}): FakeComputer {
  const calls: [string, ...unknown[]][] = [];
  const listeners = new Map<string, ((payload: unknown) => void)[]>();
  const computer: FakeComputer = {
    state: {
      paired: true,
      deviceId: "desk",
      deviceName: "Desk",
      platform: "linux",
      connection: "connected",
      halted: false,
      ...state,
    },
    folders: new Set(["/srv/app"]),
    allowsFolders: true,
    calls,
    emit: (event, payload) => {
      for (const listener of listeners.get(event) ?? []) listener(payload);
    },
  };
  const subscribe = (event: string) => (listener: (payload: unknown) => void) => {
    listeners.set(event, [...(listeners.get(event) ?? []), listener]);
    return () => {};
  };
  const members: Record<string, unknown> = {
    status: async () => ({ ...computer.state }),
    checkFolder: async (folder: string) => ({
      path: folder,
      exists: folder.startsWith("/"),
      approved: computer.folders.has(folder),
    }),
    allowFolder: async (folder: string) => {
      calls.push(["allowFolder", folder]);
      if (!computer.allowsFolders) return null;
      computer.folders.add(folder);
      return { path: folder, name: folder };
    },
    pair: async (pairing: { readonly userId: string; readonly tunnelId?: string }) => {
      calls.push(["pair", pairing]);
      const { userId, tunnelId: deviceId = "desk" } = pairing;
      Object.assign(computer.state, { paired: true, userId, deviceId });
      return { ...computer.state };
    },
    resume: async () => {
      calls.push(["resume"]);
      computer.state.halted = false;
      return { ...computer.state };
    },
    onState: subscribe("onState"),
    onDeliver: subscribe("onDeliver"),
    onPermissionRequest: subscribe("onPermissionRequest"),
  };
  const localComputer = new Proxy(members, {
    get: (known, member: string) =>
      known[member] ??
      (async (...parameters: unknown[]) => {
        calls.push([member, ...parameters]);
        return { ...computer.state };
      }),
  }) as unknown as LocalComputerBridge;
  vi.stubGlobal("vyr", { localComputer });
  return computer;
}
