import { translate } from "@/lib/language/translate";
import { type ProviderPage, providerPageUrl } from "@/lib/links/provider-pages";
import type { Configuration } from "@/lib/records/config";

/** The keys that a workspace can have. They are written and never read back. */
export type ProviderKeySection = "composio" | "box" | "opencodeGo" | "anthropic" | "openaiCompat" | "xai";

interface KeyField {
  /** The name of the field that holds the key, within the section's record in the configuration. */
  readonly field: "apiKey" | "token" | "key";
  readonly credentialName?: string;
}

const KEY_FIELDS: Readonly<Record<ProviderKeySection, KeyField>> = {
  composio: { field: "apiKey", credentialName: "composioApiKey" },
  box: { field: "token", credentialName: "boxToken" },
  opencodeGo: { field: "apiKey", credentialName: "opencodeGoApiKey" },
  anthropic: { field: "key" },
  openaiCompat: { field: "key" },
  xai: { field: "key" },
};

export function hasProviderKey(config: Configuration | null, section: ProviderKeySection): boolean {
  return config?.[section]?.configured === true;
}

/** The storage location and the value of a key, in the form that `useSaveKey` expects. */
export function storedProviderKey(section: ProviderKeySection, value: string) {
  const { field, credentialName } = KEY_FIELDS[section];
  return { credentialName, changes: { [section]: { [field]: value } } };
}

export interface ProviderKeyCard {
  readonly label: string;
  readonly placeholder: string;
  readonly description: string;
  /** A warning that the user should read before buying a key. */
  readonly warning?: string;
  readonly linkLabel: string;
  readonly link: string;
}

/** The texts of a section. A placeholder shows how the provider's keys begin. */
export function providerKeyCard(section: ProviderKeySection): ProviderKeyCard {
  const keyTexts = (
    name: "composio" | "box" | "opencode" | "anthropic" | "openaiCompat" | "xai",
    page: ProviderPage,
  ) => ({
    label: translate(`keys.${name}.label`),
    description: translate(`keys.${name}.desc`),
    linkLabel: translate(`keys.${name}.link`),
    link: providerPageUrl(page),
  });
  switch (section) {
    case "composio":
      return { ...keyTexts("composio", section), placeholder: "ak_…" };
    case "box":
      return {
        ...keyTexts("box", section),
        placeholder: translate("keys.box.placeholder"),
        warning: translate("keys.box.warning"),
      };
    case "opencodeGo":
      return { ...keyTexts("opencode", section), placeholder: translate("keys.opencode.placeholder") };
    case "anthropic":
      return { ...keyTexts("anthropic", section), placeholder: "sk-ant-…" };
    case "openaiCompat":
      return { ...keyTexts("openaiCompat", section), placeholder: "sk-or-…" };
    case "xai":
      return { ...keyTexts("xai", section), placeholder: "xai-…" };
  }
}
