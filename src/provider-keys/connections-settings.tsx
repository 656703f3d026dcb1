import { CircleCheck } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { useAppStore } from "@/store";
import { Disclosure, SettingsCard } from "@/ui";
import { OpenAiCompatUrlRow } from "./openai-compat-url-row";
import { ProviderKeyRow } from "./provider-key-row";
import { VpsAliasRow } from "./vps-alias-row";

/**
 * The workspace's keys. The settings dialog does not include this section, because the platform provides its own keys.
 */
export function ConnectionsSettings() {
  const isManaged = useAppStore(({ config }) => config?.composio.mode === "managed");
  return (
    <SettingsCard title={translate("settings.connections.title")} subtitle={translate("settings.connections.subtitle")}>
      {isManaged && (
        <p className="flex items-center gap-1.5 text-success">
          <CircleCheck className="flex-none" />
          {translate("settings.connections.ready")}
        </p>
      )}
      <Group title={translate("keys.providers.title")} subtitle={translate("keys.providers.subtitle")}>
        <ProviderKeyRow section="anthropic" testProvider="anthropic" />
        <ProviderKeyRow section="openaiCompat" testProvider="openaiCompat" />
        <OpenAiCompatUrlRow />
        <ProviderKeyRow section="xai" testProvider="xai" />
      </Group>
      <Group title={translate("keys.integrations.title")}>
        <ProviderKeyRow section="box" />
        <VpsAliasRow />
        <ProviderKeyRow section="opencodeGo" />
        <Disclosure label={translate("settings.connections.selfHost")}>
          <ProviderKeyRow section="composio" />
        </Disclosure>
      </Group>
    </SettingsCard>
  );
}

interface GroupProps {
  readonly title: string;
  readonly subtitle?: string;
  readonly children: ReactNode;
}

function Group({ title, subtitle, children }: GroupProps) {
  return (
    <section className="mt-4 border-t pt-4">
      <h4 className="font-medium">{title}</h4>
      {subtitle && <p className="text-ink-secondary text-sm">{subtitle}</p>}
      <div className="mt-3 grid grid-cols-1 gap-5">{children}</div>
    </section>
  );
}
