import type { Configuration } from "@/lib/records/config";

/** Features that only some installations have. */
type EditionFeature = "admin" | "billing" | "budgets";

/** False as long as the configuration is not loaded. */
export function editionHasFeature(
  config: Pick<Configuration, "edition"> | null | undefined,
  feature: EditionFeature,
): boolean {
  return config?.edition.features.includes(feature) ?? false;
}
