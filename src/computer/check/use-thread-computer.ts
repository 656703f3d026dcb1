import { useMemo } from "react";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { computerSurface } from "@/lib/computer/place";
import type { Bot } from "@/lib/records/bot";
import type { ComputerPlace } from "@/lib/records/computer";
import { useAppStore } from "@/store";
import { type EngineGates, engineGates, isLocalSelectable } from "./engine-gates";

/** Where a thread's bot works, and where else its engine could work. */
export interface ThreadComputer {
  readonly bot: Bot;
  /** The thread's place, or else the bot's. */
  readonly place: ComputerPlace;
  readonly backend: "box" | "vps";
  readonly gates: EngineGates;
  readonly isLocalSelectable: boolean;
  readonly isLinux: boolean;
}

/** Takes the bot as its thread sees it (`taskView`). */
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
