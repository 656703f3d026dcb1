import type { DesignEngineInfo } from "@shared/design-agent/engines";
import { useCallback, useEffect, useState } from "react";
import { useLoading } from "@/lib/loading/use-loading";
import { Button, SettingRow, Switch } from "@/ui";
import { REMEMBERED_CHOICES, readStoredEngine, resolveChoice } from "../agent/chat/choice";
import { DesignModelPicker } from "../agent/pickers/model-picker";
import { DesignThinkingMenu } from "../agent/pickers/thinking-menu";
import { useDesignSession } from "../session-context";
import { readDesignDefaults, saveDesignDefaults, subscribeToDesignDefaults } from "./design-defaults";

/** The default settings for new chats with the design agent. */
export function ChatSettings() {
  const [defaults, setDefaults] = useState(readDesignDefaults);
  useEffect(() => subscribeToDesignDefaults(setDefaults), []);
  const { loaded, reload } = useEngines();
  const engines = loaded.value ?? null;
  const startsWith = { ...defaults, engine: defaults.engine ?? readStoredEngine() };
  const choice = resolveChoice(engines, startsWith, REMEMBERED_CHOICES);
  function engineStateText() {
    if (loaded.status === "failed") return `The engines could not be loaded: ${loaded.reason}`;
    return engines === null ? "Starting Orvane Code…" : !choice && "No engine is available in Orvane Code yet.";
  }
  return (
    <>
      <p className="mb-4 text-ink-secondary">The prompt bar can still change one chat; that does not change these.</p>
      <SettingRow title="New chats start with" subtitle={engineStateText()}>
        {loaded.status === "failed" && <Button onClick={reload}>Try again</Button>}
        {engines && choice && (
          <>
            <DesignModelPicker
              engines={engines}
              choice={choice}
              placement="down"
              align="left"
              onPick={(engine, model) => saveDesignDefaults({ engine, model, thinking: null })}
            />
            <DesignThinkingMenu
              levels={choice.levels}
              current={choice.thinking}
              placement="down"
              onPick={(thinking) => saveDesignDefaults({ engine: choice.engine.id, model: choice.model.id, thinking })}
            />
          </>
        )}
      </SettingRow>
      <SettingRow
        title="Auto on for new chats"
        subtitle="The agent works without asking first: commands, files, the web. Questions and plans still come to you."
      >
        <Switch
          aria-label="Auto on for new chats"
          checked={defaults.auto}
          onClick={() => saveDesignDefaults({ auto: !defaults.auto })}
        />
      </SettingRow>
    </>
  );
}

function useEngines() {
  const { bridge, folder } = useDesignSession();
  const load = useCallback(async () => (await bridge.agents?.(folder)) ?? [], [bridge, folder]);
  return useLoading<readonly DesignEngineInfo[]>(load);
}
