import { isNativeIos } from "@/lib/bridge/bridge";
import { billingCaption, botUsage, formatCostUsd, formatTokenCount, usageMark } from "@/lib/usage/usage";
import { useDispatch } from "@/store";
import { Button, SettingsCard } from "@/ui";
import { Hint } from "./section-parts";
import type { SectionProps } from "./use-bot-settings-derived";

export function BotUsageSection({ bot, derived: { engine } }: SectionProps) {
  const dispatch = useDispatch();
  const usage = botUsage(bot);
  const { turns, input, output, costUsd } = usage;
  const mark = usageMark(usage);
  const showsCost = !isNativeIos();
  const cost = formatCostUsd(costUsd);
  const showAllBots = () => dispatch({ type: "toggleAppSettings", open: true, section: "usage" });
  const card = {
    title: "Usage",
    subtitle: "In this bot’s threads that were opened in this session. “All bots” also has the full record.",
    action: (
      <Button variant="plain" className="-mr-2" onClick={showAllBots}>
        All bots →
      </Button>
    ),
  };
  if (turns === 0)
    return (
      <SettingsCard {...card}>
        <Hint>None known yet. A thread’s usage is counted once its computer is awake.</Hint>
      </SettingsCard>
    );
  return (
    <SettingsCard {...card}>
      <dl className="grid auto-cols-fr grid-flow-col gap-3">
        <Figure label="Turns" value={turns + mark} />
        <Figure
          label="Tokens"
          value={formatTokenCount(input + output) + mark}
          title={`${formatTokenCount(input)} in · ${formatTokenCount(output)} out`}
        />
        {showsCost && <Figure label="Cost" value={cost ? cost + mark : "—"} />}
      </dl>
      {showsCost && (
        <Hint className="mt-3">
          {cost
            ? `Cost ${billingCaption(engine?.snapshot.billing)}.`
            : "This engine doesn't report a price; tokens are counted."}
        </Hint>
      )}
    </SettingsCard>
  );
}

function Figure({ label, value, title }: { readonly label: string; readonly value: string; readonly title?: string }) {
  return (
    <div title={title}>
      <dt className="text-ink-secondary text-xs">{label}</dt>
      <dd className="font-mono text-xl tabular-nums">{value}</dd>
    </div>
  );
}
