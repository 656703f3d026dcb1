import { lazy } from "@/lib/language/use-language";

/*
 * The workspace's own keys of model providers and integrations. The screens load on demand, and none of them shows on
 * the platform, which brings its own keys. Render them inside a `Suspense`.
 */

export const ConnectionsSettings = lazy(async () => ({
  default: (await import("./connections-settings")).ConnectionsSettings,
}));
export const ProviderKeyRow = lazy(async () => ({
  default: (await import("./provider-key-row")).ProviderKeyRow,
}));
