import { lazy } from "react";

/** Loads on first use. Render it inside a `Suspense`. */
export const DeploymentsScreen = lazy(async () => ({
  default: (await import("./deployments-screen")).DeploymentsScreen,
}));
