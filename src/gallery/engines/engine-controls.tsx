import { useState } from "react";
import { Button } from "@/ui";
import type { EngineServer } from "./engine-server";

const SHORT_CODE_MS = 3000;

/** Toolbar controls that complete sign-ins and simulate faults. */
export function EngineControls({ server }: { readonly server: EngineServer }) {
  const [isShort, setShort] = useState(false);
  const [isForged, setForged] = useState(false);
  const { signIns } = server;
  function toggleShort() {
    signIns.expiresAfterMs = isShort ? 600_000 : SHORT_CODE_MS;
    setShort(!isShort);
  }
  function toggleForged() {
    signIns.forgesLinks = !isForged;
    setForged(!isForged);
  }
  return (
    <>
      <Button onClick={() => server.completeSignIns()}>Complete the sign-in</Button>
      <Button onClick={() => server.runTerminalCommands()}>Run the terminal commands</Button>
      <Button aria-pressed={isShort} onClick={toggleShort}>
        Codes expire after 3 s
      </Button>
      <Button aria-pressed={isForged} onClick={toggleForged}>
        Forge sign-in links
      </Button>
    </>
  );
}
