import { ArrowUpRight } from "lucide-react";
import { type SubmitEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { openExternalLink } from "@/lib/links/open-link";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, TextField, TextLink } from "@/ui";

export interface KeyFormProps {
  /** Why a key is needed: there is none, the service refused it, or the user wants another. */
  readonly reason: "new" | "rejected" | "replacing";
  readonly isBusy: boolean;
  readonly onSave: (key: string) => void;
  readonly onCancel: () => void;
}

/** The key is kept in memory only while it is being typed. */
export function KeyForm({ reason, isBusy, onSave, onCancel }: KeyFormProps) {
  const [typed, setTyped] = useState("");
  const key = typed.trim();
  function submit(event: SubmitEvent) {
    event.preventDefault();
    onSave(key);
  }
  return (
    <form onSubmit={submit}>
      {reason === "rejected" && <p className="mb-2 text-warning">{translate("connectors.quarnel.keyRejected")}</p>}
      {reason === "new" && (
        <p className="mb-2 text-ink-secondary">
          {translate("connectors.quarnel.howTo")}{" "}
          {APP_CONFIG.imageServiceUrl && (
            <TextLink onClick={() => openExternalLink(APP_CONFIG.imageServiceUrl)}>
              {translate("connectors.quarnel.openQuarnel")} <ArrowUpRight className="inline size-3.5" />
            </TextLink>
          )}
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        <TextField
          autoFocus
          type="password"
          label={translate("connectors.quarnel.keyAria")}
          placeholder={translate("connectors.quarnel.keyPlaceholder")}
          autoComplete="off"
          spellCheck={false}
          className="min-w-48 flex-1"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <Button type="submit" variant="accent" size="large" busy={isBusy} disabled={!key}>
          {translate(reason === "new" ? "connectors.quarnel.connect" : "connectors.quarnel.saveKey")}
        </Button>
        {reason === "replacing" && (
          <Button size="large" onClick={onCancel}>
            {translate("common.cancel")}
          </Button>
        )}
      </div>
      <p className="mt-2 text-ink-secondary text-sm">{translate("connectors.quarnel.keyNote")}</p>
    </form>
  );
}
