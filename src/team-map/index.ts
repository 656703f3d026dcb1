import { lazy } from "@/lib/language/use-language";

/** Loads on first use. Render it inside a `Suspense`. No control of the app opens it. */
export const TeamMapScreen = lazy(async () => ({ default: (await import("./team-map-screen")).TeamMapScreen }));
