import type { Bot } from "@/lib/records/bot";
import { isActiveRun } from "@/lib/routines/run-status";
import { useStore } from "@/store";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import { TONE_TEXT, type Tone } from "@/ui/tone";
import { StatusDot } from "./webhook-bot";
import { deliveryAge, deliveryLabel, deliveryTone, type WebhookDelivery } from "./webhook-deliveries";

export interface WebhookActivityProps {
  readonly deliveries: readonly WebhookDelivery[];
  readonly bot: Bot | undefined;
}

export function WebhookActivity({ deliveries, bot }: WebhookActivityProps) {
  return (
    <div className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold">Recent deliveries</h3>
        <p className="text-ink-secondary">Accepted and rejected requests update automatically.</p>
      </div>
      {deliveries.length === 0 ? (
        <p className="py-6 text-ink-secondary">No requests yet. Use the command in Setup to send one.</p>
      ) : (
        <ul className="divide-y border-y">
          {deliveries.map((delivery) => (
            <DeliveryRow key={delivery.key} delivery={delivery} bot={bot} />
          ))}
        </ul>
      )}
    </div>
  );
}

function DeliveryRow({ delivery, bot }: { readonly delivery: WebhookDelivery; readonly bot: Bot | undefined }) {
  const { selectThread } = useStore();
  const { eventName, at, reason, preview, run } = delivery;
  const threadId = run?.threadId;
  return (
    <li className="flex items-center gap-3 py-2.5">
      <StatusDot {...statusDotProps(delivery)} />
      <span className="min-w-0 flex-1">
        <span className="block truncate">
          {eventName}
          <span className="text-ink-secondary"> · {deliveryAge(at)}</span>
        </span>
        <span className="block truncate text-ink-secondary text-sm">{reason || preview || "Empty payload"}</span>
      </span>
      <span className={classNames("flex-none font-medium text-sm", TONE_TEXT[deliveryTone(delivery)])}>
        {deliveryLabel(delivery)}
      </span>
      {threadId && bot && (
        <Button title="Open this execution in the NIBB chat" onClick={() => selectThread({ botId: bot.id, threadId })}>
          Open chat
        </Button>
      )}
    </li>
  );
}

function statusDotProps({ outcome, run }: WebhookDelivery): {
  readonly tone: Tone | "secondary";
  readonly isPulsing?: boolean;
} {
  if (outcome === "rejected" || run?.status === "failed") return { tone: "danger" };
  if (run && isActiveRun(run)) return { tone: "accent", isPulsing: true };
  return { tone: outcome === "ignored" || outcome === "duplicate" ? "secondary" : "success" };
}
