import { onFirstClick } from "@shared/input/repeated-input";
import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import { CalendarClock, Check, MessageCircleQuestionMark, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { approvalDecision } from "@/lib/approvals/approval-decision";
import { teamChangeOf } from "@/lib/approvals/approval-request";
import { approvalTitle } from "@/lib/approvals/approval-texts";
import { currentLanguage, translate } from "@/lib/language/translate";
import type { ApprovalCard } from "@/lib/records/card";
import type { RoutineRun } from "@/lib/records/routine";
import { threadTitle } from "@/lib/threads/thread-title";
import { useAppStore, useDispatch } from "@/store";
import { IconButton, MenuSection, Plate, ToolIcon } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { Tone } from "@/ui/tone";
import type { NeedsYou } from "./needs-you";

export interface NeedsYouInboxProps {
  readonly inbox: NeedsYou;
  readonly onJump: (thread: { readonly botId: string; readonly threadId: string }) => void;
  readonly onClose: () => void;
}

/** The maximum length of a request that a row shows in full. */
const SHORT_REQUEST = 120;

/**
 * Lists what needs the user across all bots. Approvals can be decided in place; other items link to their thread or
 * run.
 */
export function NeedsYouInbox({ inbox: { approvals, failedRuns, waiting }, onJump, onClose }: NeedsYouInboxProps) {
  const dispatch = useDispatch();
  const { shownApprovals, pointerHandlers } = useSteadyApprovals(approvals);
  const jumpToThread = (botId: string, threadId: string) => () => {
    onJump({ botId, threadId });
    onClose();
  };
  /** Opens the routine's run logs, and marks all its failures as seen, because the logs show them all. */
  function openRun({ routineId, botId }: RoutineRun) {
    for (const run of failedRuns) {
      if (run.routineId === routineId) dispatch({ type: "markRoutineRunSeen", runId: run.id });
    }
    dispatch({ type: "showRoutines", section: "logs", routineId, botId });
    onClose();
  }
  return (
    <div data-testid="needs-you-inbox" {...pointerHandlers}>
      {shownApprovals.length + failedRuns.length + waiting.length === 0 && (
        <p className="px-2 py-1.5 text-ink-secondary">{translate("needsYou.empty")}</p>
      )}
      {shownApprovals.length > 0 && (
        <MenuSection title={translate("needsYou.approvals")}>
          {shownApprovals.map((approval) => {
            const { bot, pending } = approval;
            const { card } = pending;
            const request = revealHiddenText(card.subtitle.trim());
            const isShort = request.length <= SHORT_REQUEST && !request.includes("\n");
            const isOpen = approvals.some((other) => other.pending.id === pending.id);
            return (
              <InboxRow
                key={card.requestId}
                tone="accent"
                icon={<ToolIcon name={card.tool} />}
                title={approvalTitle(card)}
                detail={`${bot.name} · ${request.replace(/\n.*/s, " …")}`}
                wrapsDetail={isShort}
                isDimmed={!isOpen}
                onClick={jumpToThread(bot.id, bot.threadId)}
              >
                {!teamChangeOf(card) && (
                  <QuickAnswers card={card} threadId={bot.threadId} isOpen={isOpen} canAllow={isShort} />
                )}
              </InboxRow>
            );
          })}
        </MenuSection>
      )}
      {failedRuns.length > 0 && (
        <MenuSection title={translate("needsYou.failedRuns")}>
          {failedRuns.map((run) => (
            <InboxRow
              key={run.id}
              tone="danger"
              icon={<CalendarClock />}
              title={run.routineName}
              detail={`${translate(run.status === "missed" ? "needsYou.missed" : "needsYou.failed")} · ${scheduledTimeText(run)}`}
              onClick={() => openRun(run)}
            />
          ))}
        </MenuSection>
      )}
      {waiting.length > 0 && (
        <MenuSection title={translate("needsYou.waiting")}>
          {waiting.map(({ botId, botName, task }) => (
            <InboxRow
              key={`${botId}-${task.threadId}`}
              tone="warning"
              icon={<MessageCircleQuestionMark />}
              title={threadTitle(task)}
              detail={botName}
              onClick={jumpToThread(botId, task.threadId)}
            />
          ))}
        </MenuSection>
      )}
    </div>
  );
}

type Approval = NeedsYou["approvals"][number];

/**
 * While the user points at the list, keeps closed requests in it and adds new ones at the end. Otherwise, another
 * request could move under the pointer just before a click.
 */
function useSteadyApprovals(open: readonly Approval[]) {
  const [isPointedAt, setPointedAt] = useState(false);
  const [shown, setShown] = useState(open);
  const kept = isPointedAt ? shown : [];
  const added = open.filter(({ pending }) => !kept.some((other) => other.pending.id === pending.id));
  const shownApprovals = [...kept, ...added];
  if (idsOf(shownApprovals) !== idsOf(shown)) setShown(shownApprovals);
  const pointerHandlers = { onPointerEnter: () => setPointedAt(true), onPointerLeave: () => setPointedAt(false) };
  return { shownApprovals, pointerHandlers } as const;
}

function idsOf(approvals: readonly Approval[]): string {
  return approvals.map(({ pending }) => pending.id).join(" ");
}

interface InboxRowProps {
  readonly tone: Tone;
  readonly icon: ReactNode;
  readonly title: string;
  readonly detail: string;
  /** Whether to show a long detail in full instead of truncating it. */
  readonly wrapsDetail?: boolean;
  readonly isDimmed?: boolean;
  readonly onClick: () => void;
  readonly children?: ReactNode;
}

function InboxRow({ tone, icon, title, detail, wrapsDetail, isDimmed, onClick, children }: InboxRowProps) {
  return (
    <div
      className={classNames(
        "flex items-center gap-1 rounded-sm pr-2 transition-colors focus-within:bg-raised hover:bg-raised",
        isDimmed && "opacity-60",
      )}
    >
      <button
        type="button"
        className="-outline-offset-2 flex min-w-0 flex-1 items-center gap-2.25 rounded-sm py-1.5 pl-2 text-start"
        onClick={onClick}
      >
        <Plate tone={tone} size="medium">
          {icon}
        </Plate>
        <span className="min-w-0 flex-1">
          <span className="block truncate">{title}</span>
          <span className={classNames("block text-ink-secondary text-sm", wrapsDetail ? "wrap-anywhere" : "truncate")}>
            {detail}
          </span>
        </span>
      </button>
      {children}
    </div>
  );
}

interface QuickAnswersProps {
  readonly card: ApprovalCard;
  readonly threadId: string;
  readonly isOpen: boolean;
  /**
   * Whether the row shows the whole request. A longer one can only be allowed in its thread, after reading it there.
   */
  readonly canAllow: boolean;
}

function QuickAnswers({ card, threadId, isOpen, canAllow }: QuickAnswersProps) {
  const dispatch = useDispatch();
  const decided = useAppStore(({ decidedRequests }) => decidedRequests[card.requestId]);
  const title = approvalTitle(card);
  const decide = (behavior: "allow" | "deny") =>
    dispatch({ type: "decideRequest", threadId, ...approvalDecision(card, behavior) });
  return (
    <span className="flex flex-none gap-1 [--color-raised:var(--color-raised-hover)]">
      <IconButton
        icon={<X className="size-3.5" />}
        label={translate("needsYou.denyAria", { title })}
        hint={translate("approval.action.deny")}
        variant="raised"
        className="rounded-full!"
        busy={isOpen && decided === "deny"}
        disabled={!isOpen || decided !== undefined}
        onClick={onFirstClick(() => decide("deny"))}
      />
      {canAllow && (
        <IconButton
          icon={<Check className="size-3.5" />}
          label={translate("needsYou.allowAria", { title })}
          hint={translate("approval.action.allowOnce")}
          variant="accent"
          className="rounded-full!"
          busy={isOpen && decided === "allow"}
          disabled={!isOpen || decided !== undefined}
          onClick={onFirstClick(() => decide("allow"))}
        />
      )}
    </span>
  );
}

function scheduledTimeText({ scheduledFor }: RoutineRun): string {
  return new Date(scheduledFor).toLocaleString(currentLanguage(), {
    weekday: "short",
    hour: "numeric",
    minute: "2-digit",
  });
}
