import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import type { ApprovalMode } from "@/lib/records/approval";
import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { type BotPatch, useAppStore, useDispatch } from "@/store";

export interface BotSettingsDerived {
  /** Changes the bot at once; the store saves it in the background. */
  readonly patch: (patch: BotPatch) => void;
  readonly engine: EngineInstance | undefined;
  readonly approvalMode: ApprovalMode;
  readonly canCoordinate: boolean;
  readonly canUseConnectedApps: boolean;
  readonly connectedAppsConfigured: boolean;
  readonly connectedAppsEnabled: boolean;
}

export interface SectionProps {
  readonly bot: Bot;
  readonly derived: BotSettingsDerived;
}

export interface SectionWithUnstoredProps extends SectionProps {
  /** Also shows the cards whose settings the platform does not store. The settings panel hides these cards. */
  readonly showsUnstored?: boolean;
}

/** Derives the values that several settings sections need from a bot's record and the configuration. */
export function useBotSettingsDerived(bot: Bot): BotSettingsDerived {
  const dispatch = useDispatch();
  const engine = useAppStore(({ instances }) =>
    instances.find(({ instanceId }) => instanceId === bot.modelSelection.instanceId),
  );
  const connectedAppsConfigured = useAppStore(({ config }) => config?.composio.configured === true);
  return {
    patch: (patch) => dispatch({ type: "updateBot", botId: bot.id, patch }),
    engine,
    approvalMode: effectiveApprovalMode(bot),
    canCoordinate: engine?.capabilities.agentsMcp === true,
    canUseConnectedApps: engine?.capabilities.composioMcp === true,
    connectedAppsConfigured,
    connectedAppsEnabled: bot.composio !== false,
  };
}
