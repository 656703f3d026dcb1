import { Download } from "lucide-react";
import { Suspense, useCallback, useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { LatestValue, useLatestValue } from "@/lib/loading/latest-value";
import { useAction } from "@/lib/local-api/use-action";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { editionHasFeature } from "@/lib/settings/edition";
import { formatTokenCount } from "@/lib/usage/usage";
import { useAppStore } from "@/store";
import { Button, ErrorLine, LoadedView, SegmentedControl, SelectField, SettingsCard } from "@/ui";
import {
  downloadUsageCsv,
  fetchUsageSummary,
  USAGE_GROUPING_LABELS,
  USAGE_GROUPINGS,
  USAGE_PERIODS,
  type UsageGrouping,
  type UsageSummary,
  usageDateRange,
  usageRowLabel,
} from "./usage-history";
import { TableNote, UsageTable } from "./usage-table";

const REFRESH_INTERVAL_MS = 30_000;

const UsageBudgetSection = lazy(async () => ({
  default: (await import("./budget/usage-budget-section")).UsageBudgetSection,
}));

interface UsageHistoryCardProps {
  readonly showsMoney: boolean;
  readonly load?: typeof fetchUsageSummary;
}

/**
 * The platform's record of all turns in a period, with the spending rules above. While a new summary loads, the last
 * one stays on screen.
 */
export function UsageHistoryCard({ showsMoney, load = fetchUsageSummary }: UsageHistoryCardProps) {
  const [period, setPeriod] = useState("month");
  const [grouping, setGrouping] = useState<UsageGrouping>("bot");
  const [summary] = useState(() => new LatestValue<UsageSummary>());
  const loaded = useLatestValue(summary);
  const exporting = useAction({ title: translate("usage.history.export") });
  const hasSpendingRules = useAppStore(
    ({ config }) => editionHasFeature(config, "budgets") || editionHasFeature(config, "billing"),
  );
  const budgets = useAppStore(({ config }) => config?.budgets);
  const billing = useAppStore(({ config }) => config?.billing);
  const reload = useCallback(
    () => summary.load(() => load(usageDateRange(period), grouping)),
    [summary, load, period, grouping],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: also loads when the spending rules change
  useEffect(
    () => pollWhileVisible(() => void reload(), REFRESH_INTERVAL_MS, { immediately: true }),
    [reload, budgets, billing],
  );

  return (
    <>
      {showsMoney && hasSpendingRules && (
        <Suspense>
          <UsageBudgetSection budget={loaded.value?.budget ?? null} />
        </Suspense>
      )}
      <SettingsCard
        title={translate("usage.history.title")}
        subtitle={translate(showsMoney ? "usage.history.subtitle" : "usage.history.subtitleTokens")}
      >
        <div className="flex flex-wrap items-center gap-2">
          <SelectField
            label={translate("usage.history.period")}
            value={period}
            onChange={({ target }) => setPeriod(target.value)}
          >
            {USAGE_PERIODS.map((option) => (
              <option key={option.period} value={option.period}>
                {translate(option.labelKey)}
              </option>
            ))}
          </SelectField>
          <SegmentedControl
            role="tablist"
            label={translate("usage.history.groupBy")}
            options={USAGE_GROUPINGS.map((value) => ({ value, label: translate(USAGE_GROUPING_LABELS[value]) }))}
            value={grouping}
            onChange={setGrouping}
          />
          {showsMoney && (
            <Button
              size="large"
              className="sm:ml-auto"
              icon={<Download />}
              busy={exporting.isRunning}
              onClick={() => exporting.run(() => downloadUsageCsv(usageDateRange(period)))}
            >
              {translate("usage.history.export")}
            </Button>
          )}
        </div>
        <ErrorLine text={exporting.error} />
        <div className="mt-3 grid grid-cols-1 gap-3 empty:hidden">
          <LoadedView of={{ loaded, reload }} loading={translate("common.checking")}>
            {(value) => {
              // If the chosen period fails to load, do not show the previous period's figures under its name.
              const isOtherPeriod = loaded.status === "failed" && value.from !== usageDateRange(period).from;
              return !isOtherPeriod && <UsageHistoryTable summary={value} showsMoney={showsMoney} />;
            }}
          </LoadedView>
        </div>
      </SettingsCard>
    </>
  );
}

function UsageHistoryTable({ summary, showsMoney }: { readonly summary: UsageSummary; readonly showsMoney: boolean }) {
  const { groupBy, groups, total, billing } = summary;
  if (groups.length === 0) return <p className="text-ink-secondary">{translate("usage.history.empty")}</p>;
  const rows = groups.map((group) => ({
    ...group,
    label: usageRowLabel(groupBy, group),
    labelHint: group.label,
    tokens: group.input + group.output,
    tokensHint: translate("usage.history.tokenSplit", {
      input: formatTokenCount(group.input),
      output: formatTokenCount(group.output),
      cached: formatTokenCount(group.cachedInput),
    }),
    isCostPartial: group.unpriced > 0,
  }));
  return (
    <>
      <UsageTable
        heading={translate(USAGE_GROUPING_LABELS[groupBy])}
        showsCost={showsMoney}
        showsBillable={showsMoney && !!billing}
        rows={rows}
        total={{ ...total, key: "total", label: translate("usage.history.total"), tokens: total.input + total.output }}
      />
      {showsMoney && total.unpriced > 0 && (
        <TableNote>{translate("usage.history.unpriced", { count: total.unpriced })}</TableNote>
      )}
    </>
  );
}
