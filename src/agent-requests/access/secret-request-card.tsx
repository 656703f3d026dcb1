import { Check, ExternalLink, KeyRound, X } from "lucide-react";
import { type SubmitEvent, useState } from "react";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { isWebAddress } from "@/lib/links/in-app-browser";
import { type Action, useAction } from "@/lib/local-api/use-action";
import type { SecretMessage } from "@/lib/records/message";
import { useSaveConfig } from "@/store";
import { Button, ButtonLink, ErrorLine, IconButton, Spinner, StatusTag, TextField } from "@/ui";
import { AccessCard } from "./access-card";
import { type CardRequest, requestForCard } from "./card-request";
import { credentialConfigPatch } from "./credential-config-patch";

export interface SecretRequestCardProps extends Omit<CardRequest, "messageId"> {
  readonly message: SecretMessage;
}

type Secret = SecretMessage["secret"];

/**
 * A bot's request for a key. The key is stored in the desktop shell's credential store or, without a shell, in the
 * configuration. The bot is only told that it was saved.
 */
export function SecretRequestCard({ botId, threadId, message }: SecretRequestCardProps) {
  const { secret } = message;
  const { label, dismissed, resumed } = secret;
  const outcome = secretCardOutcome(secret);
  const action = useAction({ key: `secret card ${message.id} ${outcome}`, title: label });
  const sendCardRequest = (name: string) => requestForCard("secret", { botId, threadId, messageId: message.id }, name);
  if (outcome === "dismissed" && (resumed || !secret.error)) return null;

  if (!outcome) {
    return (
      <AccessCard
        label={label}
        icon={<KeyRound />}
        close={
          <IconButton icon={<X />} label="Not now" onClick={() => void action.run(() => sendCardRequest("dismiss"))} />
        }
      >
        {secret.description && <p>{secret.description}</p>}
        <p className="mt-1 text-sm">Stored securely by Orvane Zoravar and never added to chat.</p>
        {isRemoteClient() ? (
          <p className="mt-2 text-ink">
            This key must be saved on the host computer. Open this conversation on the host to continue securely.
          </p>
        ) : (
          <SecretForm secret={secret} action={action} onSaved={() => sendCardRequest("provided")} />
        )}
      </AccessCard>
    );
  }
  const error = action.error || secret.error || "";
  return (
    <AccessCard
      label={label}
      icon={<KeyRound />}
      badge={
        outcome === "provided" && (
          <StatusTag tone="success">
            <span className="flex items-center gap-1">
              <Check className="size-3" /> Saved
            </span>
          </StatusTag>
        )
      }
      status={
        <span className={dismissed ? "text-danger" : "flex items-center gap-1.5 text-success"}>
          <OutcomeText dismissed={dismissed} resumed={resumed} error={error} />
        </span>
      }
      action={
        !resumed &&
        error && (
          <Button busy={action.isRunning} onClick={() => void action.run(() => sendCardRequest("resume"))}>
            Try again
          </Button>
        )
      }
    >
      <p>{outcomeDescription(secret)}</p>
      <ErrorLine text={error} />
    </AccessCard>
  );
}

interface SecretFormProps {
  readonly secret: Secret;
  readonly action: Action;
  /** Tells the bot that the key was saved. */
  readonly onSaved: () => Promise<unknown>;
}

function SecretForm({ secret, action, onSaved }: SecretFormProps) {
  const { label, placeholder, helpUrl = "", target, error } = secret;
  const saveConfig = useSaveConfig();
  const [typed, setTyped] = useState("");
  /** True once the key is stored. If notifying the bot fails, a retry does not store the key again. */
  const [isSaved, setSaved] = useState(false);
  const value = typed.trim();

  async function storeSecret() {
    const bridge = desktopBridge();
    if (bridge?.setCredential) await bridge.setCredential(target, value);
    else await saveConfig(credentialConfigPatch(target, value), { method: "PUT" });
    setTyped("");
    setSaved(true);
  }
  function submit(event: SubmitEvent) {
    event.preventDefault();
    if (!value && !isSaved) return;
    void action.run(async () => {
      if (!isSaved) await storeSecret();
      await onSaved();
    });
  }
  return (
    <form onSubmit={submit} className="mt-3">
      <div className="flex flex-wrap gap-2">
        <TextField
          type="password"
          label={label}
          placeholder={isSaved ? "Saved" : placeholder}
          autoComplete="new-password"
          spellCheck={false}
          readOnly={isSaved}
          className="min-w-0 flex-1 basis-48"
          value={typed}
          onChange={({ target: field }) => setTyped(field.value)}
        />
        <Button type="submit" variant="accent" size="large" className="phone:grow" busy={action.isRunning}>
          {isSaved ? "Continue task" : "Save securely"}
        </Button>
      </div>
      {isWebAddress(helpUrl) && (
        <ButtonLink href={helpUrl} variant="plain" icon={<ExternalLink />} className="mt-2 -ml-2.5">
          Where to get this key
        </ButtonLink>
      )}
      <ErrorLine text={action.error || error || ""} />
    </form>
  );
}

/**
 * Returns undefined while the request is pending, and for an invalid record that is marked as both provided and
 * dismissed.
 */
function secretCardOutcome({ provided, dismissed }: Secret): "provided" | "dismissed" | undefined {
  if (Boolean(provided) === Boolean(dismissed)) return undefined;
  return provided ? "provided" : "dismissed";
}

function outcomeDescription({ provided, resumed }: Secret): string {
  if (!provided) return "You chose not to provide this credential. Orvane Zoravar could not resume the bot yet.";
  if (resumed) return "Saved securely. Your bot is continuing the task.";
  return "Saved securely. Your bot will continue when its current turn settles.";
}

function OutcomeText({ dismissed, resumed, error }: Pick<Secret, "dismissed" | "resumed" | "error">) {
  if (dismissed) return "Continuing without this credential failed";
  if (resumed) {
    return (
      <>
        <Check /> Bot resumed without seeing the key
      </>
    );
  }
  if (error) return "The key is safe; resuming failed";
  return (
    <>
      <Spinner /> Waiting to resume safely
    </>
  );
}
