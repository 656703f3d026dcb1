import { useState } from "react";
import { ApprovalModeMenu, PendingApprovalBanner, RequestCard, RuleNote } from "@/agent-requests";
import { type ApprovalMessage, pendingApprovals } from "@/lib/approvals/approval-request";
import type { ApprovalMode } from "@/lib/records/approval";
import type { OptionsMessage } from "@/lib/records/message";
import type { AppAction } from "@/store";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { Button } from "@/ui";
import { ACTIONS, NOTES, QUESTIONS, TEAM_CHANGES } from "./sample-requests";
import { Specimen, States } from "./specimen";

const ENGINE = { displayName: "Orvane", driverKind: "orvane" };
const THREAD = { botId: "ledger", threadId: "sample" };

/** Approval and question cards. A stubbed `dispatch` keeps the answers in local state; no request is sent. */
export function Requests() {
  const [answers, setAnswers] = useState<Readonly<Record<string, string>>>({});
  const [mode, setMode] = useState<ApprovalMode>("ask");
  const [store] = useState(() => ({ ...createAppStore(), dispatch }));

  function dispatch(action: AppAction) {
    if (action.type === "decideRequest") recordAnswer(action.requestId, action.message ?? action.behavior);
    if (action.type === "answerCard") recordAnswer(action.messageId, action.answer);
    if (action.type === "dismissCard") recordAnswer(action.messageId, "Skip");
  }
  const recordAnswer = (id: string, answer: string) => setAnswers((known) => ({ ...known, [id]: answer }));
  const withAnswer = <Message extends OptionsMessage>(message: Message): Message => {
    const answered = answers[message.card.requestId ?? ""] ?? answers[message.id];
    return answered ? { ...message, card: { ...message.card, answered } } : message;
  };
  const renderApprovals = (name: string, messages: readonly ApprovalMessage[]) => {
    const current = messages.map(withAnswer);
    return (
      <Specimen name={name}>
        <div className="flex w-full flex-col gap-2">
          {current.map((message) => (
            <RequestCard key={message.id} message={message} {...THREAD} />
          ))}
        </div>
        <div className="w-full rounded-xl bg-card p-1.5 shadow-sm inset-ring inset-ring-hairline">
          <PendingApprovalBanner
            approvals={pendingApprovals(current)}
            messages={current}
            threadId={THREAD.threadId}
            requester="Ledger"
            onCancelTurn={() => {}}
          />
        </div>
      </Specimen>
    );
  };
  return (
    <AppStoreContext value={store}>
      {renderApprovals("Requests: the eight kinds of action", ACTIONS)}
      {renderApprovals("Requests: changes of the team", TEAM_CHANGES)}
      <Specimen name="Requests: questions">
        {QUESTIONS.map((message) => (
          <div key={message.id} className="w-full">
            <RequestCard message={withAnswer(message)} {...THREAD} />
          </div>
        ))}
      </Specimen>
      <Specimen name="Requests: what a rule did">
        {NOTES.map((rule) => (
          <div key={rule.text} className="w-full">
            <RuleNote note={rule} messageId={rule.text} {...THREAD} />
          </div>
        ))}
      </Specimen>
      <Specimen name="ApprovalModeMenu">
        <States>
          <ApprovalModeMenu mode={mode} engine={ENGINE} onSelect={setMode} />
          <ApprovalModeMenu mode={mode} engine={ENGINE} onSelect={setMode} wide />
          <ApprovalModeMenu mode={mode} engine={ENGINE} onSelect={setMode} disabled />
        </States>
      </Specimen>
      <Button className="mb-10" onClick={() => setAnswers({})}>
        Ask everything again
      </Button>
    </AppStoreContext>
  );
}
