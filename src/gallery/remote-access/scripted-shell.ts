import type { DesktopBridge } from "@shared/bridge";
import { desktopBridge } from "@/lib/bridge/bridge";
import { ScriptedCalls } from "./scripted-calls";
import { ScriptedCompanion } from "./scripted-companion";
import { ScriptedWorkspaces } from "./scripted-workspaces";

declare global {
  interface Window {
    /** The simulated shell of the remote access screens, for control by end-to-end tests. */
    scriptedShell?: ScriptedShell;
  }
}

/** Simulates the desktop shell features that the remote access screens use. The real shell does not support them. */
export class ScriptedShell {
  readonly calls: ScriptedCalls;
  readonly companion: ScriptedCompanion;
  readonly workspaces: ScriptedWorkspaces;

  /** `random` determines the order of delayed responses. */
  constructor(random?: () => number) {
    this.calls = new ScriptedCalls(random);
    this.companion = new ScriptedCompanion(this.calls);
    this.workspaces = new ScriptedWorkspaces(this.calls);
  }

  /** Installs the bridge, unless a test has already provided one. */
  installBridge(): void {
    if (desktopBridge()) return;
    globalThis.vyr = this.bridge();
    window.scriptedShell = this;
  }

  bridge(): DesktopBridge {
    const { companion, companionAccount } = this.companion;
    const { remoteClient, environments, computerSharing } = this.workspaces;
    return { companion, companionAccount, remoteClient, environments, computerSharing };
  }
}
