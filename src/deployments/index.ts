import { lazy } from "@/lib/language/use-language";

/** Loads on first use. Render it inside a `Suspense`. */
export const DeploymentsScreen = lazy(async () => ({
  default: (await import("./deployments-screen")).DeploymentsScreen,
}));
