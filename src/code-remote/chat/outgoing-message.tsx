import { Check, Clock } from "lucide-react";
import { Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { UserBubble } from "../transcript/chat-item";
import type { IdeOutgoingMessage } from "./agent-chat";

const STATES = {
  sending: { icon: <Spinner className="size-3.5" />, text: "Sending…" },
  queued: { icon: <Clock className="size-3.5" />, text: "Queued · sends when this turn ends" },
  delivered: { icon: <Check className="size-3.5" />, text: "Delivered" },
};

export function OutgoingMessage({ message: { text, photos, state } }: { readonly message: IdeOutgoingMessage }) {
  const dimmed = state === "sending" && "opacity-60";
  return (
    <article aria-label="You" className="flex flex-col items-end gap-2">
      {photos.length > 0 && (
        <div className={classNames("grid w-56 gap-2", photos.length > 1 && "grid-cols-2", dimmed)}>
          {photos.map((photo, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same photo may be attached twice
            <img key={index} src={photo} alt="" className="aspect-square w-full rounded-lg object-cover" />
          ))}
        </div>
      )}
      {text && <UserBubble text={text} className={dimmed || undefined} />}
      <p role="status" className="flex items-center gap-1.5 text-ink-secondary text-sm">
        {STATES[state].icon}
        {STATES[state].text}
      </p>
    </article>
  );
}
