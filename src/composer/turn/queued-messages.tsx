import { Clock, CornerDownRight, X } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Button, IconButton } from "@/ui";
import type { Queue } from "./use-queue";

export interface QueuedMessagesProps {
  readonly queue: Queue;
  /** The name of the working bot; undefined when no turn is running. */
  readonly workingName?: string;
  /** Whether the steer button sends all queued messages or only the first. */
  readonly steers: "all" | "next";
  /** Whether steering interrupts the running turn. */
  readonly interrupts: boolean;
}

export function QueuedMessages({ queue, workingName, steers, interrupts }: QueuedMessagesProps) {
  const { messages, isSteering } = queue;
  const count = messages.length;
  if (count === 0) return null;
  const texts = steerTexts(count === 1 ? "one" : steers, interrupts, count);
  return (
    <section
      aria-live="polite"
      aria-label={
        count === 1 ? translate("composer.queued.regionOne") : translate("composer.queued.regionMany", { count })
      }
      className="mb-1 grid gap-1 rounded-md bg-inset p-2"
    >
      {workingName && (
        <p className="text-ink-secondary text-sm">{translate("composer.queued.waiting", { name: workingName })}</p>
      )}
      {messages.some(({ reason }) => reason === "capacity") && (
        <p className="text-ink-secondary text-sm">{translate("composer.queued.capacity")}</p>
      )}
      <ul aria-label={translate("composer.queued.list")}>
        {messages.map(({ queueId, text }, index) => (
          <li key={queueId} className="flex min-h-control items-center gap-2">
            <Clock className="size-3.5 text-ink-tertiary" />
            <span dir="auto" title={text} className="min-w-0 flex-1 truncate">
              {text}
            </span>
            {index === 0 && queue.steer && (
              <Button
                variant="plain"
                icon={<CornerDownRight className="size-3.5" />}
                busy={isSteering}
                title={texts.hint}
                aria-label={isSteering ? translate("composer.queued.steeringAria") : texts.hint}
                onClick={queue.steer}
              >
                {isSteering ? translate("composer.queued.steering") : texts.label}
              </Button>
            )}
            <IconButton
              icon={<X />}
              label={translate("composer.queued.deleteAria", { index: index + 1, count })}
              hint={translate("composer.queued.deleteTitle")}
              onClick={() => queue.cancel(queueId)}
            />
          </li>
        ))}
      </ul>
    </section>
  );
}

function steerTexts(steered: "one" | "next" | "all", interrupts: boolean, count: number) {
  switch (steered) {
    case "one":
      return {
        label: translate("composer.queued.steer"),
        hint: translate(interrupts ? "composer.queued.steerInterruptHint" : "composer.queued.steerHint"),
      };
    case "next":
      return {
        label: translate("composer.queued.steerNext"),
        hint: translate(interrupts ? "composer.queued.steerNextInterruptHint" : "composer.queued.steerNextHint"),
      };
    case "all":
      return {
        label: translate("composer.queued.steerAll"),
        hint: translate(interrupts ? "composer.queued.steerAllInterruptHint" : "composer.queued.steerAllHint", {
          count,
        }),
      };
  }
}
