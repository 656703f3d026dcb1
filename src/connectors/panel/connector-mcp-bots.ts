import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";

/** The visible bots that may not use connected apps, although their engine could. */
export function connectorMcpBots(bots: readonly Bot[], instances: readonly EngineInstance[]): readonly Bot[] {
  const canUseApps = ({ modelSelection }: Bot) =>
    instances.some(
      ({ instanceId, capabilities }) => instanceId === modelSelection.instanceId && capabilities.composioMcp === true,
    );
  return bots.filter((bot) => !bot.hidden && !bot.composio && canUseApps(bot));
}
