import { useAppStore } from "@/store";
import { BudgetCard } from "./budget-card";
import { ModelPricesCard } from "./model-prices-card";
import type { BudgetStatus } from "./spending-rules";

/** The workspace's spending rules, as far as its edition has them. */
export function UsageBudgetSection({ budget }: { readonly budget: BudgetStatus | null }) {
  const features = useAppStore(({ config }) => config?.edition.features) ?? [];
  return (
    <>
      {features.includes("budgets") && <BudgetCard budget={budget} />}
      {features.includes("billing") && <ModelPricesCard />}
    </>
  );
}
