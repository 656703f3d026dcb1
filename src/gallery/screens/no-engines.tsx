import { NoEnginesScreen } from "@/frame/central/no-engines-screen";
import { useAppStore } from "@/store";
import { Button } from "@/ui";
import { SAMPLE_ENGINE, type ScriptedState } from "../server/scripted-state";

const INSTALL_COMMAND = "./install-sample-engine";

export function setUpServer(state: ScriptedState): void {
  const command = { darwin: INSTALL_COMMAND, linux: INSTALL_COMMAND, win32: INSTALL_COMMAND };
  state.instances = [
    { ...SAMPLE_ENGINE, displayName: "Sample engine", snapshot: { state: "unavailable" }, install: { command } },
  ];
}

/**
 * Simulates the installation of an engine. It emits no event, like one in a terminal, so the screen only detects it
 * through "Check again".
 */
export function ServerControls({ state }: { readonly state: ScriptedState }) {
  function install() {
    state.instances = [SAMPLE_ENGINE];
  }
  return <Button onClick={install}>Install the engine</Button>;
}

export function Screen() {
  const isReady = useAppStore(({ instances }) => instances.some(({ snapshot }) => snapshot.state === "available"));
  if (!isReady) return <NoEnginesScreen />;
  return <main className="m-auto p-6 text-ink-secondary">An engine is ready. The app would show the chat here.</main>;
}
