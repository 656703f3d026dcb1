import { useState } from "react";
import { Mascot } from "@/mascot/mascot";
import type { MascotState } from "@/mascot/states";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet } from "@/orvane/backend/router/router";
import { DemoReel, type ReelSceneId } from "@/reel";

const SCENES: readonly ReelSceneId[] = ["agents", "hands", "apps", "automations", "channels", "terminal"];

export function setUpServer(): void {
  const gmail = { slug: "gmail", label: "Gmail", blurb: "", logo: "/app-icon.svg", domain: null };
  registerGet("/api/connectors/catalog", () => jsonResponse({ cards: [gmail] }));
}

/** All scenes of the welcome flow, in a similar card. The button of the last scene restarts them. */
export function Screen() {
  const [round, setRound] = useState(0);
  const [state, setState] = useState<MascotState>("curious");
  return (
    <main className="welcome-card m-auto w-full max-w-180 rounded-xl bg-card p-5 shadow-md md:p-8">
      <header className="mb-5 flex items-center gap-3">
        <Mascot color="green" state={state} size={40} />
        <h2 className="font-semibold text-2xl">What your bots can do</h2>
      </header>
      <DemoReel key={round} scenes={SCENES} setMascot={setState} onNext={() => setRound(round + 1)} />
    </main>
  );
}
