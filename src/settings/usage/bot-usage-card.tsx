import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ThreadUsage } from "@/lib/records/task";
import {
  billingCaption,
  botUsage,
  cachedInputOf,
  formatTokenCount,
  sumUsage,
  usageMark,
  usageSplitText,
} from "@/lib/usage/usage";
import { BotAvatar } from "@/mascot";
import { useAppStore } from "@/store";
import { SettingsCard } from "@/ui";
import { TableNote, UsageTable } from "./usage-table";

interface Spender {
  readonly bot: Bot;
  readonly usage: ThreadUsage;
}

/** The usage of each bot in the threads that this page has loaded. */
export function BotUsageCard({ showsMoney }: { readonly showsMoney: boolean }) {
  const spenders = rankSpenders(useAppStore(({ bots }) => bots));
  return (
    <SettingsCard
      title={translate("usage.title")}
      subtitle={translate(showsMoney ? "usage.subtitle" : "usage.subtitleTokens")}
    >
      {spenders.length > 0 ? (
        <SpenderTable spenders={spenders} showsMoney={showsMoney} />
      ) : (
        <p className="text-ink-secondary">{translate("usage.empty")}</p>
      )}
    </SettingsCard>
  );
}

/** The visible bots that have taken a turn: by cost, unknown costs last, then by tokens. */
export function rankSpenders(bots: readonly Bot[]): Spender[] {
  const cost = ({ usage }: Spender) => usage.costUsd ?? -1;
  const tokens = ({ usage }: Spender) => usage.input + usage.output;
  return bots
    .filter(({ hidden }) => !hidden)
    .map((bot) => ({ bot, usage: botUsage(bot) }))
    .filter(({ usage }) => usage.turns > 0)
    .sort((one, other) => cost(other) - cost(one) || tokens(other) - tokens(one));
}

function SpenderTable({
  spenders,
  showsMoney,
}: {
  readonly spenders: readonly Spender[];
  readonly showsMoney: boolean;
}) {
  const instances = useAppStore(({ instances }) => instances);
  const billingOf = ({ bot }: Spender) =>
    instances.find(({ instanceId }) => instanceId === bot.modelSelection.instanceId)?.snapshot.billing;
  const billings = [...new Set(spenders.map(billingOf))];
  const caption = billings.length === 1 ? billingCaption(billings[0]) : translate("usage.costMixed");
  const isStatedByWallet = billings.length === 1 && billings[0] === "credits";
  const total = sumUsage(spenders.map(({ usage }) => usage));
  const cached = cachedInputOf(total);
  return (
    <>
      <UsageTable
        heading={translate("usage.colBot")}
        showsCost={showsMoney}
        rows={spenders.map(({ bot, usage }) => ({ key: bot.id, label: <BotName bot={bot} />, ...usageFigures(usage) }))}
        total={{ key: "total", label: translate("usage.allBots"), ...usageFigures(total) }}
      />
      {cached > 0 && <TableNote>{translate("usage.cachedNote", { cached: formatTokenCount(cached) })}</TableNote>}
      {showsMoney && total.costUsd !== undefined && !isStatedByWallet && (
        <TableNote>{translate("usage.costLine", { caption })}</TableNote>
      )}
    </>
  );
}

function BotName({ bot }: { readonly bot: Bot }) {
  return (
    <span className="flex items-center gap-2">
      <span aria-hidden="true" className="flex-none">
        <BotAvatar bot={bot} state="idle" size={22} animated={false} />
      </span>
      <span className="truncate">{bot.name}</span>
    </span>
  );
}

function usageFigures(usage: ThreadUsage) {
  return {
    turns: usage.turns,
    tokens: usage.input + usage.output,
    tokensHint: usageSplitText(usage),
    costUsd: usage.costUsd,
    mark: usageMark(usage),
  };
}
