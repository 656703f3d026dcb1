import { WorkspacesSection } from "@/remote-access";
import { ScriptedShell } from "../remote-access/scripted-shell";
import { WorkspaceControls } from "../remote-access/workspace-controls";
import type { ScriptedState } from "../server/scripted-state";

const shell = new ScriptedShell();

/**
 * The section for connected workspaces at the width of the settings dialog. The app's own dialog omits this section.
 */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-160 space-y-4 p-4 md:p-6">
      <WorkspacesSection />
    </main>
  );
}

export function setUpServer(state: ScriptedState): void {
  state.config = { ...state.config, features: { ...state.config.features, sharedComputers: true } };
  shell.installBridge();
}

export function ServerControls() {
  return <WorkspaceControls shell={shell} />;
}
