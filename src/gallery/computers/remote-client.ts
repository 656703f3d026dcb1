import type { ScriptedDesktop } from "./scripted-desktop";

/** Simulates a window that shows the workspace of another host. */
export function installRemoteClient(desktop: ScriptedDesktop): void {
  const refuse = async () => Promise.reject(new Error("This window is already connected."));
  const remoteClient = { active: true, state: async () => ({ active: true }), pair: refuse, disconnect: refuse };
  desktop.installBridge({ remoteClient });
  window.scriptedDesktop = desktop;
}
