import { Check, Copy, RotateCw } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { Bot } from "@/lib/records/bot";
import type { Webhook } from "@/lib/records/webhook";
import { useAppStore } from "@/store";
import { Button, Disclosure, IconButton, ModalShell } from "@/ui";
import type { WebhookActions } from "./use-webhook-actions";
import { webhookCurlCommand } from "./webhook-status";

export interface WebhookSetupProps {
  readonly webhook: Webhook;
  readonly bot: Bot | undefined;
  /** The name of the place where the tasks run. */
  readonly place: string;
  readonly actions: WebhookActions;
  readonly onEdit: () => void;
}

/** Instructions for calling the webhook. */
export function WebhookSetup({ webhook, bot, place, actions, onEdit }: WebhookSetupProps) {
  const { prompt, eventTypes = [], verificationSample, enabled } = webhook;
  return (
    <div className="flex max-w-160 flex-col gap-4">
      <div>
        <h3 className="font-semibold">Send a task</h3>
        <p className="text-ink-secondary">
          Copy this command into Terminal and press Return. It starts a real task in {bot?.name ?? "this NIBB"}'s chat;
          edit the task text for whatever you want done.
        </p>
      </div>
      <TerminalCommand webhook={webhook} actions={actions} />
      <p className="text-ink-secondary text-sm">Keep Orvane Zoravar open so it can receive requests.</p>
      {verificationSample && !enabled && (
        <div className="flex items-center gap-3 rounded-lg bg-success-tint px-3 py-2">
          <p className="min-w-0 flex-1">
            <span className="block font-medium">Request received</span>
            <span className="block truncate text-ink-secondary text-sm">
              {verificationSample.preview || "Empty payload"}
            </span>
          </p>
          <Button disabled={actions.running !== undefined} onClick={() => void actions.toggle(webhook)}>
            Turn on
          </Button>
        </div>
      )}
      <dl className="divide-y border-y">
        <Fact name="Tasks go to">{bot?.name ?? "Deleted NIBB"}</Fact>
        <Fact name="Runs on">{place}</Fact>
      </dl>
      <Disclosure label="Advanced">
        <p className="wrap-anywhere whitespace-pre-line">
          {prompt
            ? `Default instruction: ${prompt}`
            : "The task or message sent with each request becomes the NIBB instruction."}
        </p>
        <p className="wrap-anywhere">
          {eventTypes.length > 0 ? `Accepted events: ${eventTypes.join(", ")}` : "All event types are accepted."}
        </p>
        <Button className="justify-self-start" onClick={onEdit}>
          Edit settings
        </Button>
      </Disclosure>
    </div>
  );
}

function Fact({ name, children }: { readonly name: string; readonly children: ReactNode }) {
  return (
    <div className="flex justify-between gap-4 py-2">
      <dt className="text-ink-secondary">{name}</dt>
      <dd className="truncate">{children}</dd>
    </div>
  );
}

function TerminalCommand({ webhook, actions }: Pick<WebhookSetupProps, "webhook" | "actions">) {
  const isReceiving = useAppStore(({ webhookIngress }) => webhookIngress?.available === true);
  const [isAsking, setAsking] = useState(false);
  const { credentials, running, copiedId } = actions;
  if (!credentials) return null;
  const credential = credentials[webhook.id];
  if (!credential) {
    return (
      <div className="flex flex-col items-start gap-3">
        <p>
          The private URL is shown once. Generate a replacement to copy your webhook command; any older command for this
          webhook will stop working.
        </p>
        <Button
          variant="accent"
          size="large"
          disabled={running !== undefined || !isReceiving}
          busy={running?.action === "command" && running.webhookId === webhook.id}
          onClick={() => void actions.copyCommand(webhook, false)}
        >
          Generate new private URL
        </Button>
      </div>
    );
  }
  const isCopied = copiedId === webhook.id;
  return (
    <div className="rounded-lg bg-inset p-3">
      <div className="flex items-center gap-1">
        <h4 className="min-w-0 flex-1 font-medium text-ink-secondary text-sm">Terminal</h4>
        <Button
          icon={isCopied ? <Check className="text-success" /> : <Copy />}
          onClick={() => void actions.copyCommand(webhook, false)}
        >
          {isCopied ? "Copied" : "Copy command"}
        </Button>
        <IconButton icon={<RotateCw />} label="Rotate private URL" onClick={() => setAsking(true)} />
      </div>
      <code className="fact wrap-anywhere mt-2 block select-all whitespace-pre-wrap">
        {webhookCurlCommand(credential.url)}
      </code>
      <ModalShell
        open={isAsking}
        title="Replace this private URL?"
        body="Every previously copied command will stop working."
        confirmLabel="Replace URL"
        onCancel={() => setAsking(false)}
        onConfirm={() => {
          setAsking(false);
          void actions.copyCommand(webhook, true);
        }}
      />
    </div>
  );
}
