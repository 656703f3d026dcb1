import { type ClipboardEvent, type FormEvent, useRef, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { BotSecret } from "@/lib/records/bot-profile";
import { Button, ErrorLine, ModalShell, SettingsCard, StatusTag, TextField } from "@/ui";
import { botPath, reloadErrorOf, useBotResource } from "../bot-api";
import { Hint, RowList, Unloaded } from "../section-parts";
import { useKeyedActions } from "../use-keyed-actions";

/** The action key of saving; no secret can have this name. */
const SAVE = "save";

interface SecretList {
  readonly secrets: readonly BotSecret[];
  readonly managed: number;
}

interface NewSecret {
  readonly name: string;
  readonly value: string;
  readonly personal: boolean;
}

export function BotSecretsSection({ bot }: { readonly bot: Bot }) {
  const list = useBotResource<SecretList>(bot.id, "secrets");
  const actions = useKeyedActions();
  const [isAdding, setAdding] = useState(false);
  const [draft, setDraft] = useState<NewSecret>({ name: "", value: "", personal: false });
  const [confirming, setConfirming] = useState<BotSecret>();
  const addButton = useRef<HTMLButtonElement>(null);
  const { secrets, managed = 0 } = list.data ?? {};

  function save() {
    void actions.run(SAVE, async () => {
      await fetchLocalApi(botPath(bot.id, "secrets"), { method: "POST", json: draft });
      setDraft({ ...draft, name: "", value: "" });
      setAdding(false);
      addButton.current?.focus();
      await list.reload();
    });
  }

  function remove({ name, source }: BotSecret) {
    setConfirming(undefined);
    const path = botPath(bot.id, `secrets/${encodeURIComponent(name)}${source === "mine" ? "?personal=1" : ""}`);
    void actions.run(name, () => fetchLocalApi(path, { method: "DELETE" }).then(list.reload));
  }

  return (
    <SettingsCard
      title="Secrets"
      subtitle="API keys and tokens this bot's computer gets as environment variables. Values are write-only."
      action={
        <Button ref={addButton} className="phone:mt-4" onClick={() => setAdding(!isAdding)}>
          {isAdding ? "Cancel" : "Add secret"}
        </Button>
      }
    >
      <div className="grid grid-cols-1 gap-3">
        {isAdding && <SecretForm draft={draft} isSaving={actions.isRunning(SAVE)} onChange={setDraft} onSave={save} />}
        <ErrorLine text={actions.error || reloadErrorOf(list)} />
        <Unloaded resource={list}>Checking…</Unloaded>
        {secrets?.length === 0 && <Hint>No secrets yet{managed > 0 && ` (${managed} platform-managed)`}.</Hint>}
        {secrets && secrets.length > 0 && (
          <RowList>
            {secrets.map((secret) => (
              <SecretRow
                key={secret.identifier ?? secret.name}
                secret={secret}
                isRemoving={actions.isRunning(secret.name)}
                onRemove={() => setConfirming(secret)}
              />
            ))}
          </RowList>
        )}
      </div>
      {confirming && (
        <ModalShell
          open
          {...removalQuestion(confirming, bot.name)}
          confirmLabel="Remove secret"
          returnFocusRef={addButton}
          onCancel={() => setConfirming(undefined)}
          onConfirm={() => remove(confirming)}
        />
      )}
    </SettingsCard>
  );
}

function removalQuestion({ name, source }: BotSecret, botName: string): { title: string; body: string } {
  return source === "mine"
    ? { title: `Remove your personal ${name}?`, body: "The shared value, if any, takes over." }
    : { title: `Remove ${name} for everyone using ${botName}?`, body: "Its value can't be brought back." };
}

interface SecretFormProps {
  readonly draft: NewSecret;
  readonly isSaving: boolean;
  readonly onChange: (draft: NewSecret) => void;
  readonly onSave: () => void;
}

function SecretForm({ draft, isSaving, onChange, onSave }: SecretFormProps) {
  function submit(event: FormEvent) {
    event.preventDefault();
    onSave();
  }

  function changeName(field: HTMLInputElement) {
    const name = field.value.toUpperCase().replace(/[^A-Z0-9_]/g, "_");
    // Replacing the text here, before React does, keeps the caret where the user is typing.
    const caret = field.selectionStart;
    field.value = name;
    field.setSelectionRange(caret, caret);
    onChange({ ...draft, name });
  }

  /** A single-line field would drop the line breaks of a pasted key or certificate. */
  function pasteLines(event: ClipboardEvent) {
    const value = event.clipboardData.getData("text/plain");
    if (!value.trim().includes("\n")) return;
    event.preventDefault();
    onChange({ ...draft, value });
  }

  return (
    <form className="grid grid-cols-1 gap-2 rounded-md bg-inset p-3" onSubmit={submit}>
      <TextField
        autoFocus
        label="Secret name"
        placeholder="STRIPE_API_KEY"
        className="font-mono"
        spellCheck={false}
        autoComplete="off"
        value={draft.name}
        onChange={({ target }) => changeName(target)}
      />
      <TextField
        type="password"
        label="Secret value"
        placeholder="Value (never shown again)"
        autoComplete="new-password"
        value={draft.value}
        onChange={({ target }) => onChange({ ...draft, value: target.value })}
        onPaste={pasteLines}
      />
      <label className="flex items-start gap-2 py-1 text-ink-secondary text-sm">
        <input
          type="checkbox"
          className="mt-0.5 size-4 flex-none accent-accent"
          checked={draft.personal}
          onChange={({ target }) => onChange({ ...draft, personal: target.checked })}
        />
        Only for me — my own value when I run this bot; others keep the shared one
      </label>
      <Button
        type="submit"
        variant="accent"
        className="justify-self-end"
        disabled={isSaving || !draft.name || !draft.value}
      >
        {isSaving ? "Saving…" : "Save"}
      </Button>
    </form>
  );
}

interface SecretRowProps {
  readonly secret: BotSecret;
  readonly isRemoving: boolean;
  readonly onRemove: () => void;
}

function SecretRow({ secret, isRemoving, onRemove }: SecretRowProps) {
  const reason = secret.blockedReason ?? undefined;
  return (
    <li className="flex items-center gap-2">
      <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2 gap-y-0.5">
        <span className="wrap-anywhere font-mono text-sm" title={reason}>
          {secret.name}
        </span>
        <SecretTag secret={secret} />
        {secret.configured && secret.delivery !== "available" && (
          <span className="text-warning text-xs" title={reason}>
            not delivered
          </span>
        )}
      </div>
      {!secret.readonly && (
        <Button disabled={isRemoving} onClick={onRemove}>
          {isRemoving ? "Removing…" : "Remove"}
          <span className="sr-only"> {secret.name}</span>
        </Button>
      )}
    </li>
  );
}

function SecretTag({ secret }: { readonly secret: BotSecret }) {
  if (secret.source === "mine") return <StatusTag tone="accent">Only you</StatusTag>;
  if (secret.readonly) return <StatusTag>Managed</StatusTag>;
  if (secret.configured) return <StatusTag tone="success">Shared</StatusTag>;
  return <StatusTag tone="warning">No value</StatusTag>;
}
