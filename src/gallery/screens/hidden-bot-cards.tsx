import { useState } from "react";
import { BotAccessSection } from "@/bot-settings/access/access-section";
import { BotPermissionsSection } from "@/bot-settings/permissions-section";
import { useBotSettingsDerived } from "@/bot-settings/use-bot-settings-derived";
import type { Bot } from "@/lib/records/bot";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { useAppStore } from "@/store";
import { Button } from "@/ui";
import { SAMPLE_ENGINE, type ScriptedState } from "../server/scripted-state";

const CAPABILITIES = { computerMcp: true, localComputerMcp: true, browserMcp: true, agentsMcp: true };

/**
 * Sets up the bots. The second bot leads the first one's team. No routes are needed, because the default ones store
 * every field of a bot.
 */
export function setUpServer(state: ScriptedState): void {
  state.instances = [{ ...SAMPLE_ENGINE, capabilities: CAPABILITIES }];
  state.config = {
    ...state.config,
    features: { ...state.config.features, browser: true },
    browserEngine: { kind: "engine" },
  };
  state.bots = state.bots.map((bot, index) => ({
    ...bot,
    computer: undefined,
    ...(index === 1 && { chiefOfStaff: true }),
    ...(index === 2 && { section: "Research" }),
  }));
}

export function ServerControls({ state }: { readonly state: ScriptedState }) {
  const [hasBrowser, setHasBrowser] = useState(true);
  function toggleBrowser() {
    const browserEngine = hasBrowser ? ({ kind: "unavailable" } as const) : ({ kind: "engine" } as const);
    state.config = { ...state.config, browserEngine };
    emitFrame({ kind: "config", ...state.config });
    setHasBrowser(!hasBrowser);
  }
  return (
    <Button aria-pressed={hasBrowser} onClick={toggleBrowser}>
      Browser engine
    </Button>
  );
}

/** The Access and Permissions sections, including cards that the app's settings panel omits. */
export function Screen() {
  const bot = useAppStore(({ bots }) => bots[0]);
  return (
    <main className="mx-auto grid w-full max-w-220 grid-cols-1 content-start gap-4 p-4 md:grid-cols-2">
      {bot && <Sections bot={bot} />}
    </main>
  );
}

function Sections({ bot }: { readonly bot: Bot }) {
  const derived = useBotSettingsDerived(bot);
  return (
    <>
      <section aria-label="Access" className="grid grid-cols-1 content-start gap-3">
        <BotAccessSection bot={bot} derived={derived} showsUnstored />
      </section>
      <section aria-label="Permissions" className="grid grid-cols-1 content-start gap-3">
        <BotPermissionsSection bot={bot} derived={derived} showsUnstored />
      </section>
    </>
  );
}
