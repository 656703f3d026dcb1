import type { PermissionButton, PermissionChoice } from "@shared/design-agent/permission-card";
import { onFirstClick } from "@shared/input/repeated-input";
import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import { Check, ChevronRight, Minus, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { showError } from "@/lib/notices/notices";
import { MessageMarkdown } from "@/markdown";
import { Button } from "@/ui";
import type { ButtonVariant } from "@/ui/button";
import { classNames } from "@/ui/class-names";
import { ClickShield } from "@/ui/click-shield";
import { type AgentChat, useAgentChat } from "../chat/agent-chat";
import { type PermissionRow, type QuestionAnswer, replaceRow, unsentAnswers } from "../chat/rows";
import { QuestionForm } from "./question-form";

const BUTTON_TONES: Readonly<Record<PermissionButton["tone"], ButtonVariant>> = {
  primary: "accent",
  outline: "raised",
  ghost: "plain",
};

/** The labels of the answers that deny a request. */
const REFUSALS = new Map([
  ["deny", "Denied"],
  ["keep", "Kept planning"],
]);

const NO_ANSWERS: readonly QuestionAnswer[] = [];

/** A permission request or question of the agent. Once answered, a request about a tool is reduced to one line. */
export function PermissionCard({ row }: { readonly row: PermissionRow }) {
  const chat = useAgentChat();
  const { card, status } = row;
  const entered = useKeptInput(`design answers ${row.runId} ${row.requestId}`, NO_ANSWERS, unsentAnswers);
  const isPending = status === "pending";
  const isAskedBelow = card.kind === "question" && card.questions.some(({ question }) => question === card.title);
  if (card.kind === "tool" && !isPending) return <AnsweredTool row={row} preview={card.preview} />;
  async function answerQuestions(choice: PermissionChoice, answer: string, allows: boolean) {
    if (await sendResponse(chat, { ...row, answers: entered.value }, choice, answer, allows)) entered.discard();
  }
  return (
    <section aria-label={card.title} className="relative flex flex-col gap-3 rounded-lg border p-3">
      <header className="flex flex-col gap-1">
        <p
          className={classNames(
            "flex items-center gap-1.5 font-medium text-sm",
            isPending ? "text-warning" : "text-ink-secondary",
          )}
        >
          {isPending && <span aria-hidden="true" className="size-1.5 rounded-full bg-current" />}
          {isPending ? card.badge : answerText(row, "Answered")}
        </p>
        {!isAskedBelow && <p className="wrap-anywhere font-medium">{revealHiddenText(card.title)}</p>}
        {"description" in card && card.description && (
          <p className="wrap-anywhere text-ink-secondary">{revealHiddenText(card.description)}</p>
        )}
      </header>
      {card.kind === "tool" && card.preview && <Preview text={card.preview} />}
      {card.kind === "plan" && (
        <div
          // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard
          tabIndex={0}
          className="max-h-64 overflow-y-auto rounded-md bg-inset p-3"
        >
          <MessageMarkdown text={card.plan} isFile />
        </div>
      )}
      {card.kind === "question" && (
        <QuestionForm
          questions={card.questions}
          answers={(!isPending && row.answers) || entered.value}
          isOpen={isPending}
          onChange={entered.change}
          onSubmit={(answers) => void answerQuestions({ answers }, "Answered", true)}
          onDismiss={() => void answerQuestions({ dismiss: true }, "Dismissed", false)}
        />
      )}
      {isPending && card.buttons.length > 0 && (
        <div className="flex flex-row-reverse flex-wrap justify-start gap-2">
          {card.buttons.map(({ id, label, tone }) => {
            const refusal = REFUSALS.get(id);
            const sendAnswer = () =>
              void sendResponse(chat, row, { button: id }, refusal ?? label, refusal === undefined);
            return (
              <Button key={id} variant={BUTTON_TONES[tone]} onClick={onFirstClick(sendAnswer)}>
                {label}
              </Button>
            );
          })}
        </div>
      )}
      {isPending && <ClickShield />}
    </section>
  );
}

const STATUS_ICONS: Readonly<Record<PermissionRow["status"], ReactNode>> = {
  pending: null,
  closed: <Minus className="size-3.5 flex-none" />,
  denied: <X className="size-3.5 flex-none text-danger" />,
  allowed: <Check className="size-3.5 flex-none text-success" />,
};

function AnsweredTool({ row, preview }: { readonly row: PermissionRow; readonly preview: string }) {
  const [isOpen, setOpen] = useState(false);
  const line = (
    <>
      {STATUS_ICONS[row.status]}
      <span className="flex-none font-medium">{answerText(row, "Allowed")}</span>
      <span className="min-w-0 truncate">· {row.card.title.replace(/\?$/, "")}</span>
    </>
  );
  const look = "flex max-w-full items-center gap-1.5 text-ink-secondary";
  if (!preview) return <p className={look}>{line}</p>;
  return (
    <div className="flex flex-col gap-2">
      <button
        type="button"
        aria-expanded={isOpen}
        title={isOpen ? "Hide the details" : "Show what ran"}
        className={`${look} rounded-sm transition-colors hover:text-ink`}
        onClick={() => setOpen(!isOpen)}
      >
        {line}
        <ChevronRight className={classNames("size-3 flex-none transition-transform", isOpen && "rotate-90")} />
      </button>
      {isOpen && <Preview text={preview} />}
    </div>
  );
}

function Preview({ text }: { readonly text: string }) {
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard
      tabIndex={0}
      className="fact wrap-anywhere max-h-40 overflow-y-auto whitespace-pre-wrap rounded-md bg-inset px-3 py-2"
    >
      {revealHiddenText(text)}
    </pre>
  );
}

/** A request that was withdrawn or answered elsewhere may have been allowed or not, so neither is claimed. */
function answerText({ status, answer }: PermissionRow, allowed: string): string {
  return answer ?? { pending: "", closed: "Closed", denied: "Denied", allowed }[status];
}

/**
 * Shows the user's decision at once, and removes it again if it could not be delivered to the agent. Resolves to
 * whether it was delivered.
 */
async function sendResponse(
  { agent, bridge }: AgentChat,
  row: PermissionRow,
  choice: PermissionChoice,
  answer: string,
  allows: boolean,
): Promise<boolean> {
  const answered = { ...row, status: allows ? "allowed" : "denied", answer } as const;
  agent.set({ rows: replaceRow(agent.get().rows, answered) });
  let status: PermissionRow["status"] = "closed"; // This applies if the shell no longer has the request.
  try {
    if (await bridge.respond?.(row.runId, row.requestId, choice)) return true;
  } catch (error) {
    showError(bridgeErrorText(error), { title: "The design agent did not get your answer" });
    if (agent.get().run?.id === row.runId) status = "pending";
  }
  const { rows } = agent.get();
  if (rows.get(row.id) === answered) agent.set({ rows: replaceRow(rows, { ...row, status }) });
  return false;
}
