import { Plus, Webhook as WebhookIcon } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import type { Bot } from "@/lib/records/bot";
import type { Webhook } from "@/lib/records/webhook";
import { useAppStore } from "@/store";
import { Banner, Button, EmptyPage } from "@/ui";
import { classNames } from "@/ui/class-names";
import { TONE_TEXT } from "@/ui/tone";
import { useWebhookActions } from "./use-webhook-actions";
import { StatusDot, WebhookBot } from "./webhook-bot";
import { WebhookDetail, type WebhookTab } from "./webhook-detail";
import { WebhookEditor } from "./webhook-editor";
import { webhookStatus } from "./webhook-status";

export interface WebhooksPageProps {
  /** The visible bots. */
  readonly bots: readonly Bot[];
  /** Each change to a value above zero opens the editor for a new webhook. */
  readonly createRequest: number;
  /** Called when the editor has opened. Must set `createRequest` back to zero. */
  readonly onCreateHandled: () => void;
}

/** The webhooks of all bots: how to call them, and what they have received. */
export function WebhooksPage({ bots, createRequest, onCreateHandled }: WebhooksPageProps) {
  const webhooks = useAppStore((state) => state.webhooks);
  const ingress = useAppStore(({ webhookIngress }) => webhookIngress);
  const actions = useWebhookActions();
  const [chosenId, setChosenId] = useState<string>();
  const [tab, setTab] = useState<WebhookTab>("setup");
  const [edited, setEdited] = useState<Webhook | "new">();
  const selected = webhooks.find(({ id }) => id === chosenId) ?? webhooks[0];

  const openNewWebhook = useEffectEvent(() => {
    setEdited("new");
    onCreateHandled();
  });
  useEffect(() => {
    if (createRequest > 0) openNewWebhook();
  }, [createRequest]);

  function selectWebhook(webhookId: string) {
    setChosenId(webhookId);
    setTab("setup");
    actions.clearError();
  }

  return (
    <section aria-label="Webhooks" className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-4 md:p-6">
      {actions.error && <Banner onClose={actions.clearError}>{actions.error}</Banner>}
      {ingress && !ingress.available && (
        <Banner tone="warning">Webhook receiver unavailable{ingress.error ? `: ${ingress.error}` : "."}</Banner>
      )}
      {selected ? (
        <div className="flex min-h-0 flex-col gap-6 md:flex-row">
          <WebhookList webhooks={webhooks} bots={bots} selectedId={selected.id} onSelect={selectWebhook} />
          <WebhookDetail
            key={selected.id}
            webhook={selected}
            bots={bots}
            actions={actions}
            tab={tab}
            onTab={setTab}
            onEdit={() => setEdited(selected)}
          />
        </div>
      ) : (
        <FirstWebhook hasBots={bots.length > 0} onCreate={() => setEdited("new")} />
      )}
      {edited && (
        <WebhookEditor
          webhook={edited === "new" ? undefined : edited}
          bots={bots}
          onClose={() => setEdited(undefined)}
          onCredential={(credential, webhookId) => {
            actions.storeCredential(webhookId, credential);
            selectWebhook(webhookId);
          }}
        />
      )}
    </section>
  );
}

function FirstWebhook({ hasBots, onCreate }: { readonly hasBots: boolean; readonly onCreate: () => void }) {
  return (
    <div className="m-auto">
      <EmptyPage
        icon={<WebhookIcon />}
        title="Create your first webhook"
        text="Choose a NIBB, copy one command, and every request becomes a new task in its chat."
      >
        <Button variant="accent" size="large" icon={<Plus />} disabled={!hasBots} onClick={onCreate}>
          Create webhook
        </Button>
        {!hasBots && <p className="mt-3 text-warning">Create a NIBB first, then come back here.</p>}
      </EmptyPage>
    </div>
  );
}

interface WebhookListProps {
  readonly webhooks: readonly Webhook[];
  readonly bots: readonly Bot[];
  readonly selectedId: string;
  readonly onSelect: (webhookId: string) => void;
}

/** The list of webhooks. In a narrow window it is a single row that scrolls sideways. */
function WebhookList({ webhooks, bots, selectedId, onSelect }: WebhookListProps) {
  return (
    <div className="flex min-w-0 flex-none flex-col gap-2 md:w-64">
      <h2 className="flex items-baseline gap-2 font-semibold">
        Your webhooks <span className="font-mono text-ink-secondary text-xs">{webhooks.length}</span>
      </h2>
      <ul className="-m-1 flex gap-1 overflow-x-auto p-1 md:flex-col md:overflow-x-visible">
        {webhooks.map((webhook) => {
          const { id, name, botId, enabled } = webhook;
          const { label, tone } = webhookStatus(webhook);
          return (
            <li key={id} className="flex-none">
              <button
                type="button"
                aria-current={id === selectedId}
                className={classNames(
                  "flex w-56 items-center gap-2.5 rounded-md px-2 py-1.5 text-start transition-colors hover:bg-raised md:w-full",
                  id === selectedId && "bg-raised font-medium",
                )}
                onClick={() => onSelect(id)}
              >
                <WebhookBot bot={bots.find((bot) => bot.id === botId)} isEnabled={enabled} size={36} />
                <span className="min-w-0 flex-1">
                  <span className="block truncate">{name}</span>
                  <span className={classNames("flex items-center gap-1.5 font-normal text-sm", TONE_TEXT[tone])}>
                    <StatusDot {...webhookStatus(webhook)} />
                    {label}
                  </span>
                </span>
              </button>
            </li>
          );
        })}
      </ul>
    </div>
  );
}
