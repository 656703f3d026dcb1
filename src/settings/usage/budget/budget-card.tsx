import { type FormEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { formatCostUsd } from "@/lib/usage/usage";
import { useAppStore, useSaveConfig } from "@/store";
import { Button, ErrorLine, Field, ProgressBar, SettingsCard, TextField, useFocusAfterAction } from "@/ui";
import { type BudgetStatus, budgetTone, parseBudget } from "./spending-rules";

const DEFAULT_WARN_PERCENT = 80;

/** The monthly spend limit, and how much of it is spent. */
export function BudgetCard({ budget }: { readonly budget: BudgetStatus | null }) {
  return (
    <SettingsCard title={translate("usage.budget.title")} subtitle={translate("usage.budget.subtitle")}>
      <div className="grid gap-4">
        {budget ? <BudgetMeter budget={budget} /> : <p>{translate("usage.budget.none")}</p>}
        <BudgetForm />
      </div>
    </SettingsCard>
  );
}

function BudgetMeter({ budget }: { readonly budget: BudgetStatus }) {
  const { spentUsd, monthlyUsd, percent, warn, exceeded } = budget;
  const tone = budgetTone(budget);
  const stateKey = exceeded ? "usage.budget.reached" : warn ? "usage.budget.nearing" : "usage.budget.within";
  const textColor = { quiet: "text-ink-secondary", warning: "text-warning", danger: "text-danger" }[tone];
  return (
    <div className="grid gap-2">
      <div className="flex flex-wrap justify-between gap-x-4">
        <span className={textColor}>{translate(stateKey)}</span>
        <span className="fact">
          {translate("usage.budget.spent", { spent: formatCostUsd(spentUsd), cap: formatCostUsd(monthlyUsd), percent })}
        </span>
      </div>
      <ProgressBar
        label={translate("usage.budget.title")}
        percent={percent}
        tone={tone === "quiet" ? "accent" : tone}
      />
    </div>
  );
}

function BudgetForm() {
  const stored = useAppStore(({ config }) => config?.budgets);
  const saveConfig = useSaveConfig();
  const saving = useAction({ title: translate("usage.budget.title") });
  const [typed, setTyped] = useState(() => ({ stored, ...fieldTexts(stored) }));
  // When one of the two stored values changes, it replaces the typed value.
  if (typed.stored?.monthlyUsd !== stored?.monthlyUsd || typed.stored?.warnAtPercent !== stored?.warnAtPercent) {
    setTyped({ stored, ...fieldTexts(stored) });
  }
  useFocusAfterAction(saving.isRunning);

  function saveBudget(event: FormEvent) {
    event.preventDefault();
    void saving.run(async () => {
      const budgets = parseBudget(typed.monthly, typed.warnAt);
      if (!budgets) throw new Error(translate("usage.budget.invalid"));
      await saveConfig({ budgets }, { method: "PUT" });
    });
  }
  return (
    <form onSubmit={saveBudget}>
      <div className="flex flex-wrap items-end gap-3">
        <Field label={translate("usage.budget.monthly")}>
          {(id) => (
            <TextField
              id={id}
              inputMode="decimal"
              placeholder="0"
              className="w-44"
              disabled={saving.isRunning}
              value={typed.monthly}
              onChange={({ target }) => setTyped({ ...typed, monthly: target.value })}
            />
          )}
        </Field>
        <Field label={translate("usage.budget.warnAt")}>
          {(id) => (
            <TextField
              id={id}
              inputMode="numeric"
              className="w-28"
              disabled={saving.isRunning}
              value={typed.warnAt}
              onChange={({ target }) => setTyped({ ...typed, warnAt: target.value })}
            />
          )}
        </Field>
        <Button type="submit" size="large" busy={saving.isRunning}>
          {translate("common.save")}
        </Button>
      </div>
      <ErrorLine text={saving.error} />
      <p className="mt-2 text-ink-secondary text-sm">{translate("usage.budget.hint")}</p>
    </form>
  );
}

function fieldTexts(stored: { readonly monthlyUsd: number; readonly warnAtPercent: number } | undefined) {
  return { monthly: String(stored?.monthlyUsd ?? ""), warnAt: String(stored?.warnAtPercent ?? DEFAULT_WARN_PERCENT) };
}
