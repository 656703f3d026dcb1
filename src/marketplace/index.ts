import { lazy } from "@/lib/language/use-language";

/** Loads on first use. Render it inside a `Suspense`. */
export const MarketplaceScreen = lazy(async () => ({
  default: (await import("./marketplace-screen")).MarketplaceScreen,
}));
