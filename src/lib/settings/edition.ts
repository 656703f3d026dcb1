import type { Configuration } from "@/lib/records/config";

/** Features that only some installations have. */
type EditionFeature = "admin" | "billing" | "budgets";

/** Whether this installation has a feature. False until the configuration has loaded. */
export function editionHasFeature(
  config: Pick<Configuration, "edition"> | null | undefined,
  feature: EditionFeature,
): boolean {
  return config?.edition.features.includes(feature) ?? false;
}
