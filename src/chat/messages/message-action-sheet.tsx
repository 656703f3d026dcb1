import { Code } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import { formatClockTime } from "@/lib/time/clock-time";
import { BottomSheet, ListRow } from "@/ui";
import { type ActedMessage, type MessageAction, useMessageActions } from "./use-message-actions";

/** Long enough to see the check mark that confirms the copy. */
const CLOSES_AFTER_COPY_MS = 550;

export interface MessageActionSheetProps {
  readonly acted: ActedMessage;
  readonly raw?: ReactNode;
  readonly onClose: () => void;
}

/** A message's actions as a bottom sheet, for the phone layout. */
export function MessageActionSheet({ acted, raw, onClose }: MessageActionSheetProps) {
  const { reply, copy, edit, regenerate, pin } = useMessageActions(acted);
  const renderRow = (action: MessageAction | undefined, closesAfterMs = 0) => {
    if (!action) return null;
    const runAction = () => {
      haptic("light");
      action.run();
      setTimeout(onClose, closesAfterMs);
    };
    return <ListRow icon={action.icon} label={action.label} onClick={runAction} />;
  };
  const { at, from } = acted.message;
  return (
    <BottomSheet open title={[from?.name, formatClockTime(at)].filter(Boolean).join(" · ")} onClose={onClose}>
      {renderRow(reply && { ...reply, label: translate("chat.reply") })}
      {renderRow(copy, CLOSES_AFTER_COPY_MS)}
      {renderRow(edit)}
      {renderRow(regenerate)}
      {renderRow(pin)}
      {raw && (
        <ListRow icon={<Code />} label={translate("chat.showRawMarkdown")}>
          {raw}
        </ListRow>
      )}
    </BottomSheet>
  );
}
