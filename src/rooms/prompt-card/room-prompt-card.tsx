import { MessagesSquare } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { translate } from "@/lib/language/translate";
import { RoomMarkdown } from "../room-text/room-markdown";
import type { RoomPromptView } from "./parse-room-prompt";

export interface RoomPromptCardProps {
  readonly view: RoomPromptView;
  /** The id of the thread in which the bot answers the room. */
  readonly seatId: string;
  readonly seatName: string;
}

/** A message that a room, and not the user, has sent into a bot's thread. */
export function RoomPromptCard({ view, seatId, seatName }: RoomPromptCardProps) {
  // In the text, a mention of this bot contains the id of its seat instead of its name.
  const targets = useMemo(() => [{ ids: [seatId], names: [], label: seatName }], [seatId, seatName]);
  switch (view.kind) {
    case "message": {
      const { room, seq, replyTo, sender, agent, text } = view;
      const place = replyTo === null ? `#${seq}` : `#${seq} · ${translate("rooms.inThread", { seq: replyTo })}`;
      const title = agent ? translate("rooms.agentSender", { name: sender }) : sender;
      return (
        <Card room={room} title={title} place={place}>
          <RoomMarkdown text={text} targets={targets} />
        </Card>
      );
    }
    case "turn": {
      const { room, missed, text } = view;
      return (
        <Card room={room} title={translate("rooms.groupTurn")}>
          {missed.length > 0 && (
            <ul className="grid gap-0.5 border-b pb-2 text-ink-secondary text-sm">
              {missed.map(({ sender, text }, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
                <li key={index} className="truncate">
                  <span className="font-medium">{sender}</span>: {text}
                </li>
              ))}
            </ul>
          )}
          {text && <RoomMarkdown text={text} targets={targets} />}
        </Card>
      );
    }
    case "digest": {
      const { room, count, range, lines, more } = view;
      const title = count === 1 ? translate("rooms.digestOne") : translate("rooms.digestMany", { count });
      return (
        <Card room={room} title={title} place={range}>
          <ul className="grid gap-0.5 text-sm">
            {lines.map(({ seq, sender, text }) => (
              <li key={seq} className="truncate">
                <span className="text-ink-secondary">#{seq} </span>
                <span className="font-medium">{sender}</span>: {text}
              </li>
            ))}
            {more > 0 && <li className="text-ink-secondary">{translate("rooms.digestMore", { count: more })}</li>}
          </ul>
        </Card>
      );
    }
  }
}

interface CardProps {
  readonly room: string;
  readonly title: string;
  /** The numbers of the messages in the room, for display. */
  readonly place?: string;
  readonly children: ReactNode;
}

function Card({ room, title, place, children }: CardProps) {
  return (
    <section
      data-testid="room-prompt-card"
      className="grid w-full min-w-0 max-w-130 gap-2 rounded-xl bg-card px-3.5 py-2.5 inset-ring inset-ring-hairline sm:min-w-75"
    >
      <h3 className="flex min-w-0 items-center gap-1.5 font-medium text-accent-text text-sm">
        <MessagesSquare className="size-3.5 shrink-0" />
        <span className="min-w-0 truncate">
          #{room} · {title}
        </span>
        {place && <span className="ms-auto shrink-0 ps-2 font-normal text-ink-secondary">{place}</span>}
      </h3>
      {children}
    </section>
  );
}
