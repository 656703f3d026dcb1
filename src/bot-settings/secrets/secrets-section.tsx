import { statusOf } from "@shared/errors/status";
import { type ClipboardEvent, type FormEvent, type RefObject, useRef, useState } from "react";
import { normalizingProps } from "@/lib/keyboard/normalize-typed";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import type { BotSecret } from "@/lib/records/bot-profile";
import {
  Button,
  ErrorLine,
  LoadedView,
  ModalShell,
  SettingsCard,
  StatusTag,
  TextField,
  useFocusAfterAction,
} from "@/ui";
import { botPath, useBotResource } from "../bot-api";
import { Hint, RowList } from "../section-parts";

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
  const saving = useAction<"saved" | "exists">({
    title: `New secret of ${bot.name}`,
    doneNotice: (outcome) =>
      outcome === "exists" ? { text: "A secret of this name exists. Nothing was saved.", isError: true } : undefined,
  });
  const [isReplacing, setReplacing] = useState(false);
  const [isAdding, setAdding] = useState(false);
  const [draft, setDraft] = useState<NewSecret>({ name: "", value: "", personal: false });
  const addButton = useRef<HTMLButtonElement>(null);

  async function postSecret(replace: boolean): Promise<"saved" | "exists"> {
    // Remove spaces that were copied with a key: they make it invalid. Key files must keep their last line break.
    const value = draft.value.includes("\n") ? draft.value : draft.value.trim();
    try {
      await fetchLocalApi(botPath(bot.id, "secrets"), { method: "POST", json: { ...draft, value, replace } });
    } catch (error) {
      if (replace || statusOf(error) !== 409) throw error;
      return "exists";
    }
    await list.reload();
    return "saved";
  }
  function saveSecret(replace: boolean) {
    setReplacing(false);
    void saving.run(
      () => postSecret(replace),
      (outcome) => {
        if (outcome === "exists") return setReplacing(true);
        setDraft({ ...draft, name: "", value: "" });
        setAdding(false);
        addButton.current?.focus();
      },
    );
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
        {/* Above the form, because in a low window the panel ends below its button. */}
        <ErrorLine text={saving.error} />
        {isAdding && (
          <SecretForm draft={draft} isSaving={saving.isRunning} onChange={setDraft} onSave={() => saveSecret(false)} />
        )}
        {isReplacing && (
          <ModalShell
            open
            {...replacementQuestion(draft, bot.name)}
            confirmLabel="Replace value"
            onCancel={() => setReplacing(false)}
            onConfirm={() => saveSecret(true)}
          />
        )}
        <LoadedView of={list} loading="Checking…">
          {({ secrets, managed }) =>
            secrets.length === 0 ? (
              <Hint>No secrets yet{managed > 0 && ` (${managed} platform-managed)`}.</Hint>
            ) : (
              <RowList>
                {secrets.map((secret) => (
                  <SecretRow
                    key={secret.identifier ?? secret.name}
                    bot={bot}
                    secret={secret}
                    addButton={addButton}
                    onRemoved={list.reload}
                  />
                ))}
              </RowList>
            )
          }
        </LoadedView>
      </div>
    </SettingsCard>
  );
}

function replacementQuestion({ name, personal }: NewSecret, botName: string): { title: string; body: string } {
  return personal
    ? { title: `Replace your personal ${name}?`, body: "Its present value can't be brought back." }
    : {
        title: `Replace ${name} for everyone using ${botName}?`,
        body: "It already has a value, which can't be brought back.",
      };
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

/** Disabled while it saves, because it closes afterwards: a secret typed meanwhile would be lost. */
function SecretForm({ draft, isSaving, onChange, onSave }: SecretFormProps) {
  useFocusAfterAction(isSaving);
  function submit(event: FormEvent) {
    event.preventDefault();
    onSave();
  }

  /** Keeps the line breaks of a pasted key or certificate, which a single-line field would drop. */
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
        disabled={isSaving}
        value={draft.name}
        {...normalizingProps(toVariableName, (name) => onChange({ ...draft, name }))}
      />
      <TextField
        type="password"
        label="Secret value"
        placeholder="Value (never shown again)"
        autoComplete="new-password"
        disabled={isSaving}
        value={draft.value}
        onChange={({ target }) => onChange({ ...draft, value: target.value })}
        onPaste={pasteLines}
      />
      <label className="flex items-start gap-2 py-1 text-ink-secondary text-sm">
        <input
          type="checkbox"
          className="mt-0.5 size-4 flex-none accent-accent"
          disabled={isSaving}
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

function toVariableName(typed: string): string {
  return typed.toUpperCase().replace(/[^A-Z0-9_]/g, "_");
}

interface SecretRowProps {
  readonly bot: Bot;
  readonly secret: BotSecret;
  /** Gets the focus after a deletion, because the row disappears. */
  readonly addButton: RefObject<HTMLButtonElement | null>;
  readonly onRemoved: () => Promise<void>;
}

function SecretRow({ bot, secret, addButton, onRemoved }: SecretRowProps) {
  const reason = secret.blockedReason ?? undefined;
  const question = removalQuestion(secret, bot.name);
  const query = secret.source === "mine" ? "?personal=1" : "";
  const path = botPath(bot.id, `secrets/${encodeURIComponent(secret.name)}${query}`);
  const removal = useAction({ key: path, title: `Remove ${secret.name} from ${bot.name}` });
  const [isConfirming, setConfirming] = useState(false);

  function deleteSecret() {
    setConfirming(false);
    void removal.run(() => fetchLocalApi(path, { method: "DELETE" }).finally(onRemoved));
  }
  return (
    <li>
      <div className="flex items-center gap-2">
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2 gap-y-0.5">
          <span className="wrap-anywhere font-mono text-sm" title={reason}>
            {secret.name}
          </span>
          <SecretTag secret={secret} />
          {(secret.configured || secret.source === "mine") && secret.delivery !== "available" && (
            <span className="text-warning text-xs" title={reason}>
              not delivered
            </span>
          )}
        </div>
        {!secret.readonly && (
          <Button disabled={removal.isRunning} onClick={() => setConfirming(true)}>
            {removal.isRunning ? "Removing…" : "Remove"}
            <span className="sr-only"> {secret.name}</span>
          </Button>
        )}
      </div>
      <ErrorLine text={removal.error} />
      {isConfirming && (
        <ModalShell
          open
          {...question}
          confirmLabel="Remove secret"
          returnFocusRef={addButton}
          onCancel={() => setConfirming(false)}
          onConfirm={deleteSecret}
        />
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
