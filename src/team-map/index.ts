import { lazy } from "@/lib/language/use-language";

/** Loads on first use. Render it inside a `Suspense`. Only the gallery opens it: the app has no button for it. */
export const TeamMapScreen = lazy(async () => ({ default: (await import("./team-map-screen")).TeamMapScreen }));
