import type { WebhookTask } from "@shared/triggers/webhook-prompt";
import { ChevronRight, Webhook } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { LongText } from "@/ui";

/** A task sent by a webhook, with the event's payload. */
export function WebhookTaskCard({ task: { task, payload } }: { readonly task: WebhookTask }) {
  return (
    <section className="flex w-full min-w-0 flex-col gap-2 rounded-lg bg-card p-3 inset-ring inset-ring-hairline">
      <h3 className="flex items-center gap-2 font-medium">
        <Webhook className="size-3.5 text-ink-secondary" />
        {translate("chat.webhookTask")}
      </h3>
      <p className="wrap-anywhere whitespace-pre-wrap text-lg">{task}</p>
      {payload && (
        <details className="group/payload text-sm">
          <summary className="flex w-fit list-none items-center gap-1 text-ink-secondary">
            {translate("chat.viewPayload")}
            <ChevronRight className="size-3 transition-transform group-open/payload:rotate-90" />
          </summary>
          <LongText text={payload} className="mt-2 max-h-80 overflow-y-auto rounded-md bg-inset px-3 py-2" />
        </details>
      )}
    </section>
  );
}
