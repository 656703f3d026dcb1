import { lazy } from "@/lib/language/use-language";

/** These cards load on demand, because no backend sends such requests yet. Render them inside a `Suspense`. */
export const ConnectorCard = lazy(async () => ({ default: (await import("./connector-card")).ConnectorCard }));
export const SecretRequestCard = lazy(async () => ({
  default: (await import("./secret-request-card")).SecretRequestCard,
}));
