import { editionHasFeature } from "@/lib/settings/edition";
import { useAppStore } from "@/store";
import { BudgetCard } from "./budget-card";
import { ModelPricesCard } from "./model-prices-card";
import type { BudgetStatus } from "./spending-rules";

/** The workspace's spending rules that its edition supports. */
export function UsageBudgetSection({ budget }: { readonly budget: BudgetStatus | null }) {
  const hasBudgets = useAppStore(({ config }) => editionHasFeature(config, "budgets"));
  const hasBilling = useAppStore(({ config }) => editionHasFeature(config, "billing"));
  return (
    <>
      {hasBudgets && <BudgetCard budget={budget} />}
      {hasBilling && <ModelPricesCard />}
    </>
  );
}
