import { useState } from "react";
import type { WelcomeStep } from "@/lib/onboarding/welcome-steps";
import { WelcomeFlow } from "@/onboarding/welcome-flow";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet } from "@/orvane/backend/router/router";
import { useAppStore } from "@/store";
import { Button } from "@/ui";
import type { ScriptedState } from "../server/scripted-state";

export function setUpServer(state: ScriptedState): void {
  registerGet("/api/bots/:id/soul", ({ params }) => {
    const soul = state.bots.find(({ id }) => id === params.id)?.soul ?? "";
    return jsonResponse({ soul });
  });
}

/** The welcome flow. `&step=NAME` selects the first step. */
export function Screen() {
  const [isOpen, setOpen] = useState(true);
  const bot = useAppStore(({ bots }) => bots[0]);
  const firstStep = new URLSearchParams(location.search).get("step") as WelcomeStep | null;
  if (isOpen) {
    return (
      <WelcomeFlow embedded bot={bot} initialBeat={firstStep ?? undefined} dictation onDone={() => setOpen(false)} />
    );
  }
  return (
    <main className="m-auto grid justify-items-center gap-4 p-6">
      <p>The welcome has ended. The app would show the chat here.</p>
      <Button onClick={() => setOpen(true)}>Start again</Button>
    </main>
  );
}
