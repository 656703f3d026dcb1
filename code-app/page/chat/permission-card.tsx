import type { PermissionRequest, PermissionResponse, Question } from "@shared/code/daemon-protocol";
import { formatToolInput } from "@shared/code/tool-names";
import { onFirstClick } from "@shared/input/repeated-input";
import { isRecord } from "@shared/values/is-record";
import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import { CircleHelp, ListChecks, ShieldAlert } from "lucide-react";
import { useState } from "react";
import { answerDraftId, sendAnswer, useDraft } from "../state/drafts";
import { requireDaemon, runAction } from "../state/store";
import { Button, TextArea } from "../ui/controls";

const ICONS = { tool: ShieldAlert, plan: ListChecks, question: CircleHelp };

/** Sends a response. Resolves to whether the agent received it. */
type Respond = (response: PermissionResponse) => Promise<boolean>;

/** A request on which a turn is waiting: a permission, a plan or a question. */
export function PermissionCard({
  agentId,
  request,
}: {
  readonly agentId: string;
  readonly request: PermissionRequest;
}) {
  const [isBusy, setBusy] = useState(false);
  const { id, kind, title, description, detail, input } = request;
  const Icon = ICONS[kind];
  const toolInput = isRecord(detail?.input) ? formatToolInput(detail.input) : undefined;
  const shown = input.command ?? input.plan ?? description ?? toolInput;
  const [question] = input.questions ?? [];

  async function respond(response: PermissionResponse) {
    setBusy(true);
    const isTaken = await runAction(() => requireDaemon().respondToPermission(agentId, id, response), `respond ${id}`);
    setBusy(isTaken);
    return isTaken;
  }
  return (
    <fieldset
      aria-label={title}
      disabled={isBusy}
      className="relative flex min-w-0 flex-col gap-3 rounded-lg border border-hairline bg-card p-4"
    >
      <p className="flex gap-2 font-medium wrap-anywhere">
        <Icon className="mt-0.5 text-warning" /> {revealHiddenText(title)}
      </p>
      {shown && (
        <pre
          // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling region must be reachable by keyboard
          tabIndex={0}
          // A long text scrolls, so that the title with the file's name stays in view. The last visible line is cut in
          // half, which shows that there is more.
          className="fact max-h-[calc(round(down,40dvh,1lh)+0.5lh+0.5rem)] overflow-y-auto whitespace-pre-wrap rounded-md bg-inset px-3 py-2 wrap-anywhere"
        >
          {revealHiddenText(shown)}
        </pre>
      )}
      {question ? (
        <Answers draftId={answerDraftId(agentId, id)} question={question} respond={respond} />
      ) : (
        <Decisions request={request} respond={respond} />
      )}
      {/* Blocks clicks for half a second after the card appears: the user may have aimed at what was there before. */}
      <span
        aria-hidden="true"
        className="pointer-events-none absolute inset-0 transition-[pointer-events] transition-discrete delay-500 duration-0 starting:pointer-events-auto"
      />
    </fieldset>
  );
}

function Decisions({ request: { actions, suggestions }, respond }: { request: PermissionRequest; respond: Respond }) {
  return (
    <div className="flex flex-wrap justify-end gap-2">
      {actions?.map(({ id, label, behavior, variant }) => (
        <Button
          key={id}
          look={variant === "primary" ? "accent" : "raised"}
          onClick={onFirstClick(() => respond({ behavior, selectedActionId: id }))}
        >
          {label}
        </Button>
      )) ?? (
        <>
          <Button look="plain" onClick={onFirstClick(() => respond({ behavior: "deny" }))}>
            Deny
          </Button>
          {suggestions && (
            <Button onClick={onFirstClick(() => respond({ behavior: "allow", updatedPermissions: [...suggestions] }))}>
              Always allow
            </Button>
          )}
          <Button look="accent" onClick={onFirstClick(() => respond({ behavior: "allow" }))}>
            Allow once
          </Button>
        </>
      )}
    </div>
  );
}

function Answers({ draftId, question, respond }: { draftId: string; question: Question; respond: Respond }) {
  const [typed, setTyped] = useDraft(draftId);
  const sendResponse = (response: PermissionResponse) => sendAnswer(draftId, () => respond(response));
  const answer = (text: string) =>
    sendResponse({ behavior: "allow", updatedInput: { answers: { [question.header]: text } } });
  const answerTyped = () => typed.trim() && answer(typed.trim());
  return (
    <div className="flex flex-wrap gap-2">
      {question.options.map(({ label }) => (
        <Button
          key={label}
          className="h-auto! min-h-control max-w-full px-2.5 py-1 text-start wrap-anywhere"
          onClick={onFirstClick(() => answer(label))}
        >
          {label}
        </Button>
      ))}
      <TextArea
        aria-label="Your answer"
        placeholder="Type an answer"
        value={typed}
        onChange={(event) => setTyped(event.target.value)}
        onEnter={answerTyped}
        className="min-h-control min-w-40 flex-1 rounded-md border border-control px-2 py-0.75 -outline-offset-1"
      />
      <Button look="plain" onClick={() => sendResponse({ behavior: "deny" })}>
        Skip
      </Button>
      <Button look="accent" disabled={!typed.trim()} onClick={onFirstClick(answerTyped)}>
        Answer
      </Button>
    </div>
  );
}
