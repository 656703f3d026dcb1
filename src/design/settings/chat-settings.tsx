import type { DesignEngineInfo } from "@shared/design-agent/engines";
import { useEffect, useState } from "react";
import { SettingRow, Switch } from "@/ui";
import { resolveChoice } from "../agent/chat/choice";
import { DesignModelPicker } from "../agent/pickers/model-picker";
import { DesignThinkingMenu } from "../agent/pickers/thinking-menu";
import { useDesignSession } from "../session-context";
import { onDesignDefaults, readDesignDefaults, saveDesignDefaults } from "./design-defaults";

/** What a new chat with the design agent starts with. */
export function ChatSettings() {
  const [defaults, setDefaults] = useState(readDesignDefaults);
  useEffect(() => onDesignDefaults(setDefaults), []);
  const engines = useEngines();
  const choice = resolveChoice(engines, defaults);
  return (
    <>
      <p className="mb-4 text-ink-secondary">The prompt bar can still change one chat; that does not change these.</p>
      <SettingRow
        title="New chats start with"
        subtitle={engines === null ? "Starting Orvane Code…" : !choice && "No engine is available in Orvane Code yet."}
      >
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

/** Null before the first answer. */
function useEngines(): readonly DesignEngineInfo[] | null {
  const { bridge, folder } = useDesignSession();
  const [engines, setEngines] = useState<readonly DesignEngineInfo[] | null>(null);
  useEffect(() => {
    const loading = bridge.agents?.(folder) ?? Promise.resolve([]);
    loading.then(setEngines, () => setEngines([]));
  }, [bridge, folder]);
  return engines;
}
