import { lazy } from "@/lib/language/use-language";

/**
 * These cards load on first use: no backend sends such requests yet, so few users need their code. Render them inside a
 * `Suspense`.
 */
export const ConnectorCard = lazy(async () => ({ default: (await import("./connector-card")).ConnectorCard }));
export const SecretRequestCard = lazy(async () => ({
  default: (await import("./secret-request-card")).SecretRequestCard,
}));
