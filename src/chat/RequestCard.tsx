import { CircleQuestionMark, Hand } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import type { OptionsMessage } from "@/lib/records/message";
import { useDispatch } from "@/store";
import { Button } from "@/ui";

export interface RequestCardProps {
  readonly message: OptionsMessage;
  readonly botId: string;
  readonly threadId: string;
}

/** The bot asks: for permission, or for an answer. An answered card stays as a line. */
export function RequestCard({ message: { id: messageId, card }, botId, threadId }: RequestCardProps) {
  const dispatch = useDispatch();
  const [isDeciding, setDeciding] = useState(false);
  const { title, subtitle, options, answered, dismissed, requestId } = card;
  if (answered || dismissed) {
    if (!requestId) return null;
    return (
      <p className="text-ink-secondary text-sm">
        {title} · {answered}
      </p>
    );
  }

  function decide(behavior: "allow" | "deny") {
    if (!requestId) return;
    setDeciding(true);
    const message = behavior === "deny" ? "Denied by the user." : undefined;
    dispatch({ type: "decideRequest", threadId, requestId, behavior, message, onError: () => setDeciding(false) });
  }
  return (
    <div className="flex flex-col gap-3 rounded-lg bg-card p-3.5 inset-ring inset-ring-hairline">
      <div className="flex items-start gap-3">
        <span className="grid size-8 flex-none place-items-center rounded-md bg-warning-tint text-warning">
          {card.tool ? <Hand /> : <CircleQuestionMark />}
        </span>
        <div className="min-w-0 flex-1">
          <p className="wrap-break-word font-medium">{title}</p>
          <p className="wrap-break-word whitespace-pre-wrap text-ink-secondary">{subtitle}</p>
        </div>
      </div>
      <div className="flex flex-wrap justify-end gap-2">
        {card.tool ? (
          <>
            <Button disabled={isDeciding} onClick={() => decide("deny")}>
              {translate("approval.action.deny")}
            </Button>
            <Button variant="accent" disabled={isDeciding} onClick={() => decide("allow")}>
              {translate("approval.action.allowOnce")}
            </Button>
          </>
        ) : (
          options.map((answer) => (
            <Button key={answer} onClick={() => dispatch({ type: "answerCard", botId, threadId, messageId, answer })}>
              {answer}
            </Button>
          ))
        )}
      </div>
    </div>
  );
}
