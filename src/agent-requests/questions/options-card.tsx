import { onFirstClick } from "@shared/input/repeated-input";
import { ArrowUp, Check, CircleQuestionMark, X } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { z } from "zod";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import type { OptionsMessage } from "@/lib/records/message";
import { activeBranch } from "@/lib/threads/active-branch";
import { useAppStore, useDispatch } from "@/store";
import { Button, IconButton, KeyCap, Plate, TextArea } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ClickShield } from "@/ui/click-shield";
import { cardOptions, isSpentCard, SKIP_OPTION } from "./card-options";
import { useFocusAfterAnswer } from "./use-focus-after-answer";

export interface OptionsCardProps {
  readonly message: OptionsMessage;
  readonly botId: string;
  readonly threadId?: string;
  /** Set when the card is in a group chat. */
  readonly groupId?: string;
}

const typedAnswer = z.string();

/** The title that the backend gives a question without one. */
const UNTITLED = "The agent has a question";

/** A single question from the bot. The user picks an option, types an answer or dismisses it. */
export function OptionsCard({ message, botId, threadId, groupId }: OptionsCardProps) {
  const dispatch = useDispatch();
  const typed = useKeptInput(`answer ${message.id}`, "", typedAnswer);
  const isSpent = useAppStore(({ bots }) => {
    const bot = bots.find(({ id }) => id === botId);
    return !message.card.requestId && isSpentCard(message, bot ? activeBranch(bot) : []);
  });
  /** The given answer, shown until the card itself contains it. */
  const [sent, setSent] = useState<string>();
  const isSent = useAppStore(({ decidedRequests }) => decidedRequests[message.card.requestId ?? ""] !== undefined);
  const { subtitle, answered = isSent ? sent : undefined, answeredText = answered, dismissed } = message.card;
  const name = useAppStore(({ bots }) => bots.find(({ id }) => id === botId)?.name);
  const isUntitled = !message.card.title || message.card.title === UNTITLED;
  const generalTitle = name ? translate("question.card.named", { name }) : translate("question.title");
  const title = isUntitled ? generalTitle : message.card.title;
  const isOpen = !answered && !dismissed && !isSent;
  useFocusAfterAnswer(isOpen && !isSpent);
  if (isSpent) return null;

  const all = cardOptions(message.card);
  const options = all.filter(({ text }) => text !== SKIP_OPTION);
  const canSkip = isOpen && options.length < all.length;
  const hasTyped = typed.value.trim() !== "";
  const place = { botId, threadId, groupId, messageId: message.id };
  function sendAnswer(given: string) {
    const answer = given.trim();
    if (!answer) return;
    setSent(answer);
    dispatch({ type: "answerCard", ...place, answer, onSent: typed.discard });
  }
  function answerOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || isImeComposing(event.nativeEvent)) return;
    event.preventDefault(); // focus moves to the composer, where Enter would insert a newline
    sendAnswer(typed.value);
  }
  return (
    <section
      aria-label={title}
      className="relative flex flex-col gap-3 rounded-lg bg-card p-3 inset-ring inset-ring-hairline"
    >
      <header className="flex items-start gap-3">
        <Plate tone={isOpen ? "warning" : undefined} size="large">
          <CircleQuestionMark />
        </Plate>
        <div className="min-w-0 flex-1">
          <p className="wrap-anywhere font-medium">{title}</p>
          <p className="wrap-anywhere whitespace-pre-wrap">{subtitle}</p>
        </div>
        {isOpen && (
          <IconButton
            icon={<X />}
            label={translate("common.close")}
            onClick={onFirstClick(() => dispatch({ type: "dismissCard", ...place }))}
          />
        )}
      </header>
      {options.length > 0 && (
        <div className="flex flex-col gap-1">
          {options.map((option) => {
            const isChosen = option.text === answeredText;
            return (
              <button
                key={option.letter}
                type="button"
                disabled={!isOpen}
                aria-pressed={isOpen ? undefined : isChosen}
                className={classNames(
                  "flex min-h-button items-center gap-2.5 rounded-md px-2 py-1 text-start transition-colors",
                  "enabled:active:bg-raised-hover enabled:hover:bg-raised-hover",
                  isOpen || isChosen ? "bg-raised" : "opacity-45",
                  isChosen && "font-medium",
                )}
                onClick={onFirstClick(() => sendAnswer(option.text))}
              >
                <span className="[--color-raised:var(--color-card)]">
                  <KeyCap>{option.letter}</KeyCap>
                </span>
                <span dir="auto" className="wrap-anywhere min-w-0 flex-1 text-left">
                  {option.text}
                </span>
                {isChosen && <Check className="text-accent-text" />}
              </button>
            );
          })}
        </div>
      )}
      {isOpen && (
        <div className="flex items-center gap-2">
          <TextArea
            label={translate("onboarding.card.custom")}
            placeholder={translate("onboarding.card.custom")}
            className="min-w-0 flex-1"
            enterKeyHint="send" // otherwise phones show "Next", which focuses the message box instead of sending
            value={typed.value}
            onChange={(event) => typed.change(event.target.value)}
            onKeyDown={answerOnEnter}
          />
          {hasTyped ? (
            // This replaces "Skip", which would discard the answer. Phones can hide the keyboard with its "Send" key.
            <IconButton
              icon={<ArrowUp />}
              label={translate("question.submit")}
              variant="accent"
              size="large"
              onClick={onFirstClick(() => sendAnswer(typed.value))}
            />
          ) : (
            canSkip && (
              <Button variant="plain" size="large" onClick={onFirstClick(() => sendAnswer(SKIP_OPTION))}>
                {translate("question.skip")}
              </Button>
            )
          )}
        </div>
      )}
      {answeredText && !options.some((option) => option.text === answeredText) && (
        <p className="wrap-anywhere flex items-center gap-2 whitespace-pre-wrap">
          <Check className="text-accent-text" />
          {answeredText === SKIP_OPTION ? translate("question.skip") : answeredText}
        </p>
      )}
      {isOpen && <ClickShield />}
    </section>
  );
}
