import { useState } from "react";
import { WelcomeFlow } from "@/onboarding/welcome-flow";
import { Button } from "@/ui";
import { EngineControls } from "../engines/engine-controls";
import { createEngineServer, type EngineServer } from "../engines/engine-server";
import type { ScriptedState } from "../server/scripted-state";

let server: EngineServer;

export function setUpServer(state: ScriptedState): void {
  server = createEngineServer(state);
}

export function ServerControls() {
  return <EngineControls server={server} />;
}

/** The step of the welcome flow that sets up engines. The app omits it. */
export function Screen() {
  const [isOpen, setOpen] = useState(true);
  if (isOpen) return <WelcomeFlow embedded engines initialBeat="engines" onDone={() => setOpen(false)} />;
  return (
    <main className="m-auto p-6">
      <Button onClick={() => setOpen(true)}>Start again</Button>
    </main>
  );
}
