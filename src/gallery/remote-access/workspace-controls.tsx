import { Button } from "@/ui";
import { CallControls } from "./call-controls";
import type { ScriptedShell } from "./scripted-shell";

/**
 * Toolbar controls that simulate the saved workspaces and the rest of the shell. They act on the most recent workspace.
 */
export function WorkspaceControls({ shell: { workspaces, calls } }: { readonly shell: ScriptedShell }) {
  const withNewest = (act: (id: string) => void) => () => {
    const newest = workspaces.saved.at(-1);
    if (newest) act(newest.id);
  };
  return (
    <>
      <Button onClick={withNewest((id) => workspaces.setConnected(id, true))}>Workspace connects</Button>
      <Button onClick={withNewest((id) => workspaces.setConnected(id, false))}>Workspace disconnects</Button>
      <Button onClick={withNewest((id) => workspaces.openSettings(id))}>Open its settings from the shell</Button>
      <CallControls calls={calls} failures={["The server did not answer."]} />
    </>
  );
}
