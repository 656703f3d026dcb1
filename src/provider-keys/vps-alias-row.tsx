import type { SubmitEvent } from "react";
import { translate } from "@/lib/language/translate";
import { openExternalLink } from "@/lib/links/open-link";
import { providerPageUrl } from "@/lib/links/provider-pages";
import { useAction } from "@/lib/local-api/use-action";
import { useSavedText } from "@/lib/settings/use-saved-text";
import { useAppStore, useSaveConfig } from "@/store";
import { ConnectionHeader, ErrorLine, TextField, TextLink } from "@/ui";
import { SaveKeyButton } from "./save-key-button";

/** Edits the alias by which the user's SSH configuration identifies their own server. */
export function VpsAliasRow() {
  const vps = useAppStore(({ config }) => config?.vps);
  const isConfigured = vps?.configured === true;
  const [typed, setTyped] = useSavedText(vps?.sshAlias ?? "");
  const saveConfig = useSaveConfig();
  const { isRunning, error, run } = useAction({ title: translate("keys.vps.label") });
  const sshAlias = typed.trim();
  const canSave = isConfigured || sshAlias !== "";

  function save(event: SubmitEvent) {
    event.preventDefault();
    if (!canSave) return;
    void run(async () => {
      const saved = await saveConfig({ vps: { sshAlias } }, { method: "PUT" });
      setTyped(saved.vps.sshAlias ?? "");
    });
  }
  return (
    <form onSubmit={save}>
      <ConnectionHeader
        label={translate("keys.vps.label")}
        tag={translate("keys.optional")}
        state={isConfigured && translate("keys.connected")}
      />
      <p className="text-ink-secondary text-sm">
        {translate("keys.vps.descBefore")}
        <TextLink onClick={() => openExternalLink(providerPageUrl("vps"))}>{translate("keys.vps.descLink")}</TextLink>
        {translate("keys.vps.descAfter")}
      </p>
      <div className="mt-2 flex flex-wrap gap-2">
        <TextField
          label={translate("keys.vps.aria")}
          placeholder="my-vps"
          autoComplete="off"
          spellCheck={false}
          className="min-w-0 flex-1 basis-48"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <SaveKeyButton
          busy={isRunning}
          disabled={!canSave}
          removes={isConfigured && !sshAlias && translate("keys.vps.removeAlias")}
        />
      </div>
      <ErrorLine text={error} />
    </form>
  );
}
