import { MoreHorizontal, Pencil, Trash2 } from "lucide-react";
import { useState } from "react";
import type { Bot } from "@/lib/records/bot";
import type { Webhook } from "@/lib/records/webhook";
import { useAppStore } from "@/store";
import { Button, IconButton, MenuItem, ModalShell, PopoverMenu, SegmentedControl, usePopover } from "@/ui";
import type { WebhookActions } from "./use-webhook-actions";
import { WebhookActivity } from "./webhook-activity";
import { WebhookBot } from "./webhook-bot";
import { webhookDeliveries } from "./webhook-deliveries";
import { WebhookSetup } from "./webhook-setup";

export type WebhookTab = "setup" | "activity";

export interface WebhookDetailProps {
  readonly webhook: Webhook;
  readonly bots: readonly Bot[];
  readonly actions: WebhookActions;
  readonly tab: WebhookTab;
  readonly onTab: (tab: WebhookTab) => void;
  readonly onEdit: () => void;
}

export function WebhookDetail({ webhook, bots, actions, tab, onTab, onEdit }: WebhookDetailProps) {
  const attempts = useAppStore(({ webhookAttempts }) => webhookAttempts);
  const runs = useAppStore(({ routineRuns }) => routineRuns);
  const deliveries = webhookDeliveries(webhook.id, attempts, runs);
  const bot = bots.find(({ id }) => id === webhook.botId);
  const place = webhook.runOn === "cloud" ? "Cloud VM" : "This computer";
  return (
    <div className="flex min-w-0 flex-1 flex-col gap-4">
      <header className="flex items-center gap-3">
        <WebhookBot bot={bot} isEnabled={webhook.enabled} size={44} />
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold text-xl">{webhook.name}</h2>
          <p className="truncate text-ink-secondary">
            {bot?.name ?? "Deleted NIBB"} · {place}
          </p>
        </div>
        {!webhook.verificationPending && (
          <Button disabled={actions.running !== undefined} onClick={() => void actions.toggle(webhook)}>
            {webhook.enabled ? "Pause" : "Enable"}
          </Button>
        )}
        <WebhookMenu webhook={webhook} onEdit={onEdit} onDelete={() => void actions.remove(webhook)} />
      </header>
      <div>
        <SegmentedControl
          label="Webhook view"
          role="tablist"
          value={tab}
          onChange={onTab}
          options={[
            { value: "setup", label: "Setup" },
            {
              value: "activity",
              label: (
                <span className="flex items-center gap-1.5">
                  Activity
                  {deliveries.length > 0 && <span className="font-mono text-2xs">{deliveries.length}</span>}
                </span>
              ),
            },
          ]}
        />
      </div>
      {tab === "setup" ? (
        <WebhookSetup webhook={webhook} bot={bot} place={place} actions={actions} onEdit={onEdit} />
      ) : (
        <WebhookActivity deliveries={deliveries} bot={bot} />
      )}
    </div>
  );
}

interface WebhookMenuProps {
  readonly webhook: Webhook;
  readonly onEdit: () => void;
  readonly onDelete: () => void;
}

function WebhookMenu({ webhook: { name }, onEdit, onDelete }: WebhookMenuProps) {
  const menu = usePopover();
  const [isAsking, setAsking] = useState(false);
  const closeMenuAndRun = (action: () => void) => () => {
    menu.close();
    action();
  };
  return (
    <>
      <IconButton icon={<MoreHorizontal />} label="Webhook actions" {...menu.trigger} />
      <PopoverMenu label="Webhook actions" align="end" width={220} {...menu.popover}>
        <MenuItem icon={<Pencil />} title="Edit settings" onClick={closeMenuAndRun(onEdit)} />
        <MenuItem
          icon={<Trash2 />}
          title="Delete"
          detail="Stops it for good"
          danger
          onClick={closeMenuAndRun(() => setAsking(true))}
        />
      </PopoverMenu>
      <ModalShell
        open={isAsking}
        title={`Delete “${name}”?`}
        body="Existing thread history will stay available."
        confirmLabel="Delete"
        onCancel={() => setAsking(false)}
        onConfirm={() => {
          setAsking(false);
          onDelete();
        }}
      />
    </>
  );
}
