import { lazy } from "@/lib/language/use-language";

/*
 * The workspace's own keys of model providers and integrations. The platform provides its own keys, so it shows none of
 * these screens. They load on demand: render them inside a `Suspense`.
 */

export const ConnectionsSettings = lazy(async () => ({
  default: (await import("./connections-settings")).ConnectionsSettings,
}));
export const ProviderKeyRow = lazy(async () => ({
  default: (await import("./provider-key-row")).ProviderKeyRow,
}));
