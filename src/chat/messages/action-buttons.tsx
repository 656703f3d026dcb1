import type { ReactNode } from "react";
import { formatClockTime, formatFullTimestamp } from "@/lib/time/clock-time";
import { IconButton } from "@/ui";
import { returnFocusOnUnmount } from "../column/thread-focus";
import { type ActedMessage, type MessageAction, useMessageActions } from "./use-message-actions";

export interface ActionButtonsProps {
  readonly acted: ActedMessage;
  /** The raw Markdown toggle, for replies. */
  readonly raw?: ReactNode;
}

/** A message's action buttons and its timestamp. */
export function ActionButtons({ acted, raw }: ActionButtonsProps) {
  const { edit, copy, regenerate, branch, reply, pin } = useMessageActions(acted);
  return (
    <>
      <ActionButton action={edit} />
      <ActionButton action={copy} />
      {raw}
      <ActionButton action={regenerate} />
      <ActionButton action={branch} />
      <ActionButton action={reply} />
      <ActionButton action={pin} />
      <time title={formatFullTimestamp(acted.message.at)} className="px-1.5 text-ink-secondary text-xs">
        {formatClockTime(acted.message.at)}
      </time>
    </>
  );
}

function ActionButton({ action }: { readonly action: MessageAction | undefined }) {
  return (
    action && (
      <IconButton
        ref={returnFocusOnUnmount}
        icon={action.icon}
        label={action.label}
        hint={action.hint}
        onClick={action.run}
      />
    )
  );
}
