import { useMemo } from "react";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { computerSurface } from "@/lib/computer/place";
import type { Bot } from "@/lib/records/bot";
import type { ComputerPlace } from "@/lib/records/computer";
import { useAppStore } from "@/store";
import { type EngineGates, engineGates, isLocalSelectable } from "./engine-gates";

/** The place where a thread's bot works, and the other places that its engine supports. */
export interface ThreadComputer {
  readonly bot: Bot;
  /** The thread's own place or, if it has none, the bot's. */
  readonly place: ComputerPlace;
  readonly backend: "box" | "vps";
  readonly gates: EngineGates;
  readonly isLocalSelectable: boolean;
  readonly isLinux: boolean;
}

/** `bot` must have its current thread's fields applied (see `taskView`). */
export function useThreadComputer(bot: Bot): ThreadComputer {
  const instances = useAppStore((state) => state.instances);
  const { capabilities } = useCapabilities();
  return useMemo(() => {
    const engine = instances.find(({ instanceId }) => instanceId === bot.modelSelection.instanceId);
    const gates = engineGates(engine, instances);
    const task = bot.tasks.find(({ threadId }) => threadId === bot.threadId);
    return {
      bot,
      place: computerSurface(bot, task),
      backend: bot.cloudBackend ?? "box",
      gates,
      isLocalSelectable: isLocalSelectable(gates, capabilities),
      isLinux: capabilities.host.platform === "linux",
    };
  }, [bot, instances, capabilities]);
}
