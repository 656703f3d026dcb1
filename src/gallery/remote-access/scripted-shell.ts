import type { DesktopBridge } from "@shared/bridge";
import { desktopBridge } from "@/lib/bridge/bridge";
import { ScriptedCalls } from "./scripted-calls";
import { ScriptedCompanion } from "./scripted-companion";
import { ScriptedWorkspaces } from "./scripted-workspaces";

declare global {
  interface Window {
    /** Lets end-to-end tests control the shell behind the remote access screens. */
    scriptedShell?: ScriptedShell;
  }
}

/** Plays the parts of a desktop shell that the remote access screens use. The real shell has none of them. */
export class ScriptedShell {
  readonly calls: ScriptedCalls;
  readonly companion: ScriptedCompanion;
  readonly workspaces: ScriptedWorkspaces;

  /** `random` sets the order of late answers. */
  constructor(random?: () => number) {
    this.calls = new ScriptedCalls(random);
    this.companion = new ScriptedCompanion(this.calls);
    this.workspaces = new ScriptedWorkspaces(this.calls);
  }

  /** Does nothing if the page has a bridge: a test may bring its own. */
  install(): void {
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
