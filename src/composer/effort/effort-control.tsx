import { reasonOf } from "@shared/errors/reason";
import { type KeyboardEvent, useEffect, useState, useSyncExternalStore } from "react";
import { focusComposer, isCharacterKey } from "@/lib/drafts/focus-composer";
import { translate } from "@/lib/language/translate";
import { unprefixedModelId } from "@/lib/models/model-id";
import type { Bot } from "@/lib/records/bot";
import { useAppStore, useDispatch } from "@/store";
import { IconButton, Popover, usePopover } from "@/ui";
import { engineOf } from "../conversation";
import { EffortBars } from "./effort-bars";
import { loadEfforts, readEfforts, saveReasoningEffort, subscribeEfforts } from "./effort-cache";
import { effortLabel } from "./effort-label";
import { EffortSlider } from "./effort-slider";

export interface EffortControlProps {
  /** The bot with its current thread's settings applied (see `taskView`). */
  readonly bot: Bot;
  readonly disabled: boolean;
}

/**
 * The reasoning effort button, shown if the bot's model has effort levels. The setting applies to all of the bot's
 * threads.
 */
export function EffortControl({ bot, disabled }: EffortControlProps) {
  const { id: botId, name } = bot;
  const dispatch = useDispatch();
  const popover = usePopover("dialog");
  const [isSaving, setSaving] = useState(false);
  const efforts = useSyncExternalStore(subscribeEfforts, () => readEfforts(botId));
  const modelId = unprefixedModelId(bot.modelSelection.model);
  const model = useAppStore(({ instances }) =>
    engineOf(bot, instances)?.models.options.find(({ id }) => unprefixedModelId(id) === modelId),
  );
  const levels = model?.effort ?? [];
  const hasLevels = levels.length > 0;
  useFreshEfforts(botId, hasLevels);
  useEffect(() => {
    if (popover.isOpen) void loadEfforts(botId);
  }, [botId, popover.isOpen]);
  if (!hasLevels || !efforts?.canWrite) return null;

  const level = efforts.efforts[modelId];
  const index = level === undefined ? -1 : levels.indexOf(level);
  async function saveLevel(chosen: string | null) {
    if (chosen === (level ?? null)) return;
    setSaving(true);
    try {
      await saveReasoningEffort(botId, modelId, chosen);
    } catch (error) {
      const detail = reasonOf(error);
      dispatch({ type: "error", message: translate("composer.effort.saveFailed", { detail }) });
    }
    setSaving(false);
  }
  /** The popover has no text field, so what the user types is meant for the message box. */
  function typeInComposer(event: KeyboardEvent) {
    if (!isCharacterKey(event)) return;
    focusComposer();
    popover.close();
  }
  return (
    <>
      <IconButton
        icon={<EffortBars index={index} count={levels.length} />}
        label={translate("composer.effort.button", { level: effortLabel(level) })}
        size="large"
        disabled={disabled}
        {...popover.trigger}
        onMouseDown={(event) => event.preventDefault()} // the message box gets the focus back when the popover closes
      />
      <Popover
        label={translate("composer.effort.title")}
        side="top"
        align="end"
        width={288}
        onKeyDown={typeInComposer}
        {...popover.popover}
      >
        <EffortSlider
          levels={levels}
          index={index}
          modelLabel={model?.label ?? modelId}
          saving={isSaving}
          onPick={saveLevel}
          onReset={level === undefined ? undefined : () => saveLevel(null)}
        />
        <p className="mt-3 text-ink-secondary text-sm">{translate("composer.effort.note", { name })}</p>
      </Popover>
    </>
  );
}

/** Reloads the efforts when the window regains focus: they can also be changed on the web or on another device. */
function useFreshEfforts(botId: string, isWanted: boolean): void {
  useEffect(() => {
    if (!isWanted) return undefined;
    const load = () => {
      if (document.visibilityState === "visible") void loadEfforts(botId);
    };
    load();
    window.addEventListener("focus", load);
    document.addEventListener("visibilitychange", load);
    return () => {
      window.removeEventListener("focus", load);
      document.removeEventListener("visibilitychange", load);
    };
  }, [botId, isWanted]);
}
