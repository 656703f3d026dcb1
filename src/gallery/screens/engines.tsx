import { EnginesSettingsPage } from "@/engines/settings/engines-settings-page";
import { EngineControls } from "../engines/engine-controls";
import { createEngineServer, type EngineServer } from "../engines/engine-server";
import type { ScriptedState } from "../server/scripted-state";

let server: EngineServer;

/** Sets up the sample engines. The second bot uses the signed-out Claude account. */
export function setUpServer(state: ScriptedState): void {
  server = createEngineServer(state);
  const modelSelection = { instanceId: "claude-work", model: "m1" };
  state.bots = state.bots.map((bot, index) => (index === 1 ? { ...bot, modelSelection } : bot));
}

export function ServerControls() {
  return <EngineControls server={server} />;
}

/** The engines section at the width of the settings dialog. The app's own dialog omits this section. */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-200 p-4 md:p-6">
      <EnginesSettingsPage />
    </main>
  );
}
