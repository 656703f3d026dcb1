import { statusOf } from "@shared/errors/status";
import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { Check, Copy, MessageSquareReply } from "lucide-react";
import type { MouseEvent } from "react";
import { currentLanguage, translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { showError } from "@/lib/notices/notices";
import { useMinuteTimer } from "@/lib/time/use-minute-timer";
import { followLinkOfComputer } from "@/lib/workspace/preview-target";
import { IconButton, PersonOrBotAvatar, useCopy } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { RoomBot } from "../people/room-bots";
import type { MentionTarget } from "../room-text/link-mentions";
import { RoomMarkdown } from "../room-text/room-markdown";
import { formatRoomDate, roomRelativeTime } from "./room-dates";
import { type RoomSender, roomSenderDisplay } from "./room-senders";

export interface RoomMessageRowProps {
  readonly message: RoomMessage;
  /** Whether the message continues the block of the previous one, so that its sender is not repeated. */
  readonly continuation: boolean;
  /** The bot that sent the message, if it is the user's. */
  readonly bot: RoomBot | undefined;
  readonly targets: readonly MentionTarget[];
  /** Renders a bubble, as in a group chat, instead of a channel's line. */
  readonly isBubble: boolean;
  readonly isOwn: boolean;
  readonly hit?: "hit" | "current";
  /** Opens the message's thread. Undefined within a thread. */
  readonly onOpenThread?: (seq: number) => void;
}

/** A message of a room. Memoised: a poll without changes must not render it again. */
export const RoomMessageRow = memo(function RoomMessageRow(props: RoomMessageRowProps) {
  const { message, continuation, bot, targets, hit, isBubble } = props;
  const { sender_session_id: sessionId } = message;
  const seat = targets.find(({ ids, member }) => member && sessionId !== undefined && ids.includes(sessionId));
  const sender = roomSenderDisplay(message, bot?.name, seat?.label);
  const Layout = isBubble ? BubbleLayout : ChannelLayout;
  function followLink(event: MouseEvent) {
    if (bot && sessionId) followLinkOfComputer(event, { botId: bot.id, threadId: sessionId }, showPageError);
  }
  return (
    <li
      data-seq={message.seq}
      tabIndex={-1} // a tap focuses it, which shows its actions
      onClickCapture={followLink}
      onAuxClickCapture={followLink}
      className={classNames(
        "group/message relative scroll-my-4 rounded-md outline-none transition-colors",
        isBubble && "-mx-2 px-2 py-0.5",
        isBubble && !continuation && "mt-3",
        hit === "hit" && "bg-warning-tint/50",
        hit === "current" && "bg-warning-tint",
        !isBubble &&
          (hit === "current"
            ? "inset-ring inset-ring-warning"
            : !hit && "focus-within:bg-raised/40 hover:bg-raised/40"),
      )}
    >
      <Layout {...props} sender={sender} />
    </li>
  );
});

/** Shows why a link to a page on a bot's computer did not open. The status is 404 if the bot belongs to a colleague. */
function showPageError(error: unknown): void {
  showError(statusOf(error) === 404 ? translate("rooms.privatePage") : error);
}

interface LayoutProps extends RoomMessageRowProps {
  readonly sender: RoomSender;
}

function ChannelLayout({ message, continuation, bot, targets, sender, onOpenThread }: LayoutProps) {
  const { created_at, sender_kind, sender_label, text } = message;
  const clock = formatRoomDate(created_at, "time");
  const time = (
    <time dateTime={created_at} title={formatRoomDate(created_at, "full")} className="text-ink-secondary text-xs">
      {clock}
    </time>
  );
  return (
    <div className={classNames("flex gap-3 px-2", continuation ? "py-0.5" : "pt-2 pb-0.5")}>
      <span className="w-9 flex-none pt-0.5">
        {continuation ? (
          <span className="flex justify-center whitespace-nowrap opacity-0 group-focus-within/message:opacity-100 group-hover/message:opacity-100">
            {time}
          </span>
        ) : (
          <PersonOrBotAvatar kind={avatarKind(sender_kind)} label={sender_label} bot={bot} size={34} />
        )}
      </span>
      <div className="min-w-0 flex-1">
        {!continuation && (
          <p className="flex min-w-0 items-baseline gap-2">
            <span dir="auto" title={sender.detail} className="truncate font-semibold">
              {sender.name}
            </span>
            {sender_kind === "session" && (
              <span className="rounded-xs bg-raised px-1 text-2xs text-ink-secondary">{translate("rooms.agent")}</span>
            )}
            {time}
          </p>
        )}
        <RoomMarkdown text={text} targets={targets} className="max-w-160 text-lg/6!" />
        <RoomThreadRepliesButton message={message} onOpenThread={onOpenThread} />
      </div>
      <RoomMessageActions message={message} onOpenThread={onOpenThread} className="-top-3.5 end-2 phone:-top-9" />
    </div>
  );
}

function BubbleLayout({ message, continuation, bot, targets, isOwn, sender, hit, onOpenThread }: LayoutProps) {
  const { created_at, sender_kind, sender_label, text } = message;
  return (
    <div className={classNames("flex flex-col", isOwn ? "items-end" : "items-start")}>
      {!isOwn && !continuation && (
        <p className="mb-1 flex max-w-full items-center gap-1.5 text-ink-secondary text-sm">
          <PersonOrBotAvatar kind={avatarKind(sender_kind)} label={sender_label} bot={bot} size={16} />
          <span dir="auto" title={sender.detail} className="truncate">
            {sender.name}
          </span>
        </p>
      )}
      <div className="relative max-w-[min(42rem,78%)] phone:max-w-[92%]">
        <div
          title={formatRoomDate(created_at, "full")}
          className={classNames(
            "rounded-xl px-3.5 py-2.25",
            isOwn
              ? "bubble-user bg-bubble-user text-bubble-user-ink [--color-hairline:--alpha(var(--color-bubble-user-ink)/25%)]"
              : "bg-card inset-ring inset-ring-hairline",
            hit === "current" && "outline-2 outline-warning",
          )}
        >
          <RoomMarkdown text={text} targets={targets} className="text-lg/6!" />
        </div>
        <RoomMessageActions
          message={message}
          onOpenThread={onOpenThread}
          className={isOwn ? OWN_ACTIONS : OTHER_ACTIONS}
        />
      </div>
      <RoomThreadRepliesButton message={message} onOpenThread={onOpenThread} />
    </div>
  );
}

// The position of a message's actions: beside the bubble or, on the phone, above it. `max` keeps them on the screen if
// the bubble is narrower than they are.
const OWN_ACTIONS = "top-1 end-full me-1.5 phone:-top-11 phone:end-[max(0px,100%-6.5rem)] phone:me-0";
const OTHER_ACTIONS = "top-1 start-full ms-1.5 phone:-top-11 phone:start-[max(0px,100%-6.5rem)] phone:ms-0";

function avatarKind(sender: RoomMessage["sender_kind"]): "person" | "session" {
  return sender === "session" ? "session" : "person";
}

type ThreadProps = Pick<RoomMessageRowProps, "message" | "onOpenThread">;

/** The number of replies. A click opens them. */
function RoomThreadRepliesButton({ message: { seq, reply_count, last_reply_at }, onOpenThread }: ThreadProps) {
  if (!onOpenThread || reply_count === 0) return null;
  return (
    <button
      type="button"
      className="-mx-1.5 mt-1 flex h-control max-w-full items-center gap-2 rounded-sm px-1.5 text-sm transition-colors hover:bg-raised phone:h-11"
      onClick={() => onOpenThread(seq)}
    >
      <MessageSquareReply className="size-3.5 text-accent-text" />
      <span className="flex-none font-medium text-accent-text">{replyCountLabel(reply_count)}</span>
      {last_reply_at && <LastReplyTime time={last_reply_at} />}
    </button>
  );
}

function LastReplyTime({ time }: { readonly time: string }) {
  useMinuteTimer();
  return (
    <span className="truncate text-ink-secondary">
      {translate("rooms.lastReply", { time: roomRelativeTime(time, Date.now(), currentLanguage()) })}
    </span>
  );
}

export function replyCountLabel(count: number): string {
  return count === 1 ? translate("rooms.replyOne") : translate("rooms.replyMany", { count });
}

const COPIED_MS = 2000;

function RoomMessageActions({
  message: { seq, text },
  onOpenThread,
  className,
}: ThreadProps & { readonly className: string }) {
  const { isCopied, copy } = useCopy(COPIED_MS);
  return (
    <span
      className={classNames(
        "absolute z-3 flex rounded-md bg-card p-0.5 opacity-0 shadow-md transition-opacity", // above the label of the day
        "group-focus-within/message:opacity-100 group-hover/message:opacity-100",
        "pointer-events-none group-focus-within/message:pointer-events-auto group-hover/message:pointer-events-auto",
        className,
      )}
    >
      {onOpenThread && (
        <IconButton
          icon={<MessageSquareReply />}
          label={translate("rooms.replyInThread")}
          onClick={() => onOpenThread(seq)}
        />
      )}
      <IconButton
        icon={isCopied ? <Check className="text-success" /> : <Copy />}
        label={translate(isCopied ? "rooms.copied" : "rooms.copyText")}
        onMouseDown={(event) => event.preventDefault()} // keeps the focus in the message box
        onClick={() => copy(text)}
      />
    </span>
  );
}
