import { useCallback, useEffect, useEffectEvent, useState } from "react";
import { useLoaded } from "@/lib/loading/use-loading";
import type { ComputerPlace } from "@/lib/records/computer";
import { useStore } from "@/store";
import { sendCheckRequest } from "./send-check-request";
import type { ThreadComputer } from "./use-thread-computer";

const SURFACES: readonly ComputerPlace[] = ["cloud", "vm", "local", "browser", "off"];

export interface ResolvedComputer {
  /**
   * The computer that the thread uses. If it is set to Auto: undefined until the backend has chosen a computer, "auto"
   * if there is none.
   */
  readonly computer: ComputerPlace | undefined;
  /** Why Auto could not be resolved. */
  readonly error?: string;
  readonly clearError: () => void;
  /** Whether the backend has saved the bot's current settings. Requests about its computer must wait for that. */
  readonly isSaved: boolean;
  /** Counts the calls of `checkAgain`. A change repeats every request about the computer. */
  readonly checks: number;
  readonly checkAgain: () => void;
}

/** Determines which computer a thread uses. For Auto, only the backend knows. */
export function useResolvedComputer(thread: ThreadComputer): ResolvedComputer {
  const { bot, place, backend } = thread;
  const [checks, setChecks] = useState(0);
  const checkAgain = useCallback(() => setChecks((count) => count + 1), []);
  const isSaved = useSavedSettings(thread);
  const isAuto = place === "auto";
  const key = [bot.id, bot.threadId, backend, bot.modelSelection.instanceId].join(" ");
  /** The last result is kept until there is a new one. */
  const [found, setFound] = useState<{ key: string; surface?: ComputerPlace; error?: string }>();

  const lookUpComputer = useEffectEvent(async (lookup: AbortSignal) => {
    const response = await sendCheckRequest("computer", bot, lookup);
    if (lookup.aborted) return;
    if ("failure" in response) setFound({ key, error: response.failure.message });
    else if (response.to === "computer") {
      setFound({ key, surface: SURFACES.find((surface) => surface === response.status.surface) ?? "auto" });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: `key` and `checks` only repeat the lookup
  useEffect(() => {
    if (!isAuto || !isSaved) return undefined;
    const lookup = new AbortController();
    void lookUpComputer(lookup.signal);
    return () => lookup.abort();
  }, [isAuto, isSaved, key, checks]);

  const auto = found?.key === key ? found : undefined;
  return {
    computer: isAuto ? auto?.surface : place,
    ...(isAuto && { error: auto?.error }),
    clearError: () => setFound((current) => current && { key: current.key, surface: current.surface }),
    isSaved,
    checks,
    checkAgain,
  };
}

/** Saves the bot's pending settings at once, so that the backend's responses are about the computer that is shown. */
function useSavedSettings({ bot, backend }: ThreadComputer): boolean {
  const { flushBotPatches } = useStore();
  const { id, computer, section = "" } = bot;
  const shown = JSON.stringify([id, computer, backend, section.trim()]);
  const saveSettings = useCallback(async () => {
    const record = await flushBotPatches(id);
    const stored = record && [id, record.computer, record.cloudBackend ?? "box", record.section?.trim() ?? ""];
    return !stored || JSON.stringify(stored) === shown;
  }, [id, shown, flushBotPatches]);
  return useLoaded(saveSettings).value === true;
}
