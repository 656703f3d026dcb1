import type { PermissionReply, RuntimeQuestion } from "@shared/runtime/events";
import type { RuntimePart, RuntimeToolPart } from "@shared/runtime/messages";
import { actionPolicy, defaultActionPolicy } from "@/lib/approvals/action-policy";
import { approvalTitle } from "@/lib/approvals/approval-texts";
import { classifyApproval, isFileEditTool } from "@/lib/approvals/classify-approval";
import { undoSelfSetupRequest } from "@/lib/approvals/undo-self-setup";
import { translate } from "@/lib/language/translate";
import type { ActionKind } from "@/lib/records/approval";
import type { ApprovalCard, MessageCard } from "@/lib/records/card";
import type { OptionsMessage } from "@/lib/records/message";
import { toDisplayWorkspacePath } from "@/lib/workspace/display-path";
import { pullClientState } from "../../../sync/page-sync";
import { findSession } from "../../bots/bot-record";
import { isAutomated } from "../../bots/platform-records";
import { isForRoom } from "../../bots/registry";
import { threadApprovalMode, userApprovalRules } from "../../preferences/thread-preferences";
import { questionCard, questionCardOf } from "../../projection/question-card";
import { isRoomReply } from "../../rooms/room-reply";
import type { LiveThread } from "../../threads/live-threads";
import { notifyThread } from "../notify";
import { isOwnTurn } from "../own-turns";
import { emitThreadMessages } from "../publish";
import { addRuleNote } from "../rule-note";
import { noteRefusalElsewhere, replyToPermission, stopAfterRefusal } from "./answer";
import { addAskCard, requestsOf, setRequestId } from "./open-requests";

/** A permission request: the tool that the agent wants to use and the commands or paths it would affect. */
export interface RuntimePermissionRequest {
  readonly id: string;
  readonly permission: string;
  readonly patterns: readonly string[];
}

/** A request is shown after this time, even if the settings of the user's other devices have not loaded. */
const PULL_TIMEOUT_MS = 3000;
/**
 * The timeout for a turn that another page has started. It is longer, because the other page knows the approval level
 * and may allow the request after `PULL_TIMEOUT_MS`.
 */
const PULL_TIMEOUT_ELSEWHERE_MS = 6000;

/** Matches a command that only reads the bot's own setup, such as `orvane routines list`. */
const READS_OWN_SETUP = /^\w+\s+\w+\s+(?:list|show)\b/;

/** Ids of the requests that are being resolved without having been shown yet. */
const settling = new Set<string>();

/** The replies that other pages have sent to these requests, by request id. */
const repliesElsewhere = new Map<string, PermissionReply>();

/**
 * The permission requests that are shown only because the connection was down, by id. After a reconnect, the user's
 * rules resolve them.
 */
const shownWhileOffline = new Map<string, RuntimePermissionRequest>();

/**
 * Resolves a permission request from the user's rules and approval level, or else shows it to the user. After a
 * reconnect, a request can arrive before the message that led to it: `syncHistory` must then load what this page
 * missed.
 */
export async function askPermission(
  live: LiveThread,
  request: RuntimePermissionRequest,
  syncHistory: () => Promise<void>,
): Promise<void> {
  const isShown = requestsOf(live).has(request.id) && !shownWhileOffline.delete(request.id);
  if (isShown || settling.has(request.id)) return;
  const { bot, threadId } = live;
  const { kind, title } = classifyApproval(request.permission, request.patterns);
  const asking = live.conversation.messages.at(-1)?.info.id;
  // Load the settings of the user's other devices first: the rules or the approval level may have just changed there.
  // While they load, another device may reply to the request, which removes it from `settling`.
  settling.add(request.id);
  const timeoutMs = isOwnTurn(live) ? PULL_TIMEOUT_MS : PULL_TIMEOUT_ELSEWHERE_MS;
  const timeout = new Promise<false>((resolve) => setTimeout(resolve, timeoutMs, false));
  const isLevelKnown = (await Promise.race([pullClientState(), timeout])) || isOwnTurn(live);
  const isPending = settling.delete(request.id);
  const mode = threadApprovalMode(bot, threadId);
  const policy = isColleagueTurn(live) ? "ask" : actionPolicy(mode, userApprovalRules(bot), kind);
  const blockedAction = title.replace(/\?$/, "");
  if (!isPending) return noteRuleElsewhere();
  console.info(`[orvane live] ${threadId}: ${request.permission} (${kind}) — ${policy}`);
  if (policy === "allow" && !isLevelKnown) shownWhileOffline.set(request.id, request);
  if (policy === "ask" || shownWhileOffline.has(request.id)) return showPermissionRequest(live, request, title);

  settling.add(request.id);
  try {
    if (policy === "allow" && (await needsOwnerInRoom(live, kind, syncHistory))) {
      return settling.has(request.id) ? showPermissionRequest(live, request, title) : noteRuleElsewhere();
    }
    const reply = policy === "block" ? "reject" : mode === "full" ? "always" : "once";
    if (!(await replyToPermission(live, request.id, reply))) return noteRuleElsewhere();
    if (policy === "block") await stopAfterRefusal(live, blockedAction);
    else noteOwnSetup();
  } catch (error) {
    console.warn(`[orvane live] ${threadId}: auto-approve failed, asking instead:`, error);
    shownWhileOffline.set(request.id, request);
    showPermissionRequest(live, request, title);
  } finally {
    settling.delete(request.id);
    repliesElsewhere.delete(request.id);
  }

  /** Reports what a rule did although another page was the first to apply it: the user may be looking at this one. */
  function noteRuleElsewhere(): void {
    const reply = repliesElsewhere.get(request.id);
    repliesElsewhere.delete(request.id);
    if (!reply) return;
    if (policy === "block" && reply === "reject") noteRefusalElsewhere(live, blockedAction);
    if (policy === "allow" && reply !== "reject") noteOwnSetup();
  }

  function noteOwnSetup(): void {
    if (kind !== "self" || READS_OWN_SETUP.test(request.patterns.join("\n"))) return;
    const undo = undoSelfSetupRequest(request.patterns.join("\n"));
    const note = { kind, text: "Changed its own setup", detail: requestDetailText(request), undo } as const;
    // Add the note after the message that asked, because the bot may have written more since then.
    addRuleNote(live, note, { id: request.id, message: live.conversation.find(asking ?? "") });
  }
}

/** Whether a colleague started this turn in their own thread, where the current user's rules must not apply. */
function isColleagueTurn(live: LiveThread): boolean {
  const session = findSession(live.bot, live.threadId);
  return session?.is_owner === false && !isAutomated(session) && !isOwnTurn(live);
}

/**
 * Whether the user must confirm an action although their rules allow it, because a colleague has asked for it in a
 * room. Otherwise, the room's other people could send and delete things in the user's name, or work on the user's
 * computer.
 */
async function needsOwnerInRoom(
  live: LiveThread,
  kind: ActionKind,
  syncHistory: () => Promise<void>,
): Promise<boolean> {
  const { bot, threadId } = live;
  if (kind !== "computer" && defaultActionPolicy("auto", kind) === "allow") return false;
  emitThreadMessages(live); // The message that the bot is working on may have just arrived.
  const session = findSession(bot, threadId);
  // The session may have joined the room after its record was loaded.
  if (!(session && isForRoom(session)) && !isRoomReply(bot.messages.get(threadId) ?? [])) return false;
  await syncHistory();
  const { isColleagueRequest } = await import("../../rooms/colleague-request");
  return isColleagueRequest(live);
}

/**
 * Applies the user's rules to the requests that are shown only because the connection was down. Call it after a history
 * sync has succeeded: the agent does not send its requests again if the event stream has stayed open.
 */
export function resolveShownRequests(live: LiveThread): void {
  for (const id of requestsOf(live).keys()) {
    const request = shownWhileOffline.get(id);
    if (request) void askPermission(live, request, async () => {});
  }
}

/**
 * Stops resolving a request from the user's rules, because the user or another device has responded. If it is not shown
 * yet, it never is. `reply` is the response of another device.
 */
export function stopSettling(requestId: string, reply?: PermissionReply): void {
  if (settling.delete(requestId) && reply) repliesElsewhere.set(requestId, reply);
  shownWhileOffline.delete(requestId);
}

/**
 * Shows a question card, unless the tool call that asks the question already has one. After a reconnect, a question can
 * arrive before its tool call: `loadCalls` must then load the calls that this page has missed.
 */
export async function showQuestion(
  live: LiveThread,
  { id, questions }: { readonly id: string; readonly questions: readonly RuntimeQuestion[] },
  loadCalls: () => Promise<void>,
): Promise<void> {
  const isShown = () => [...requestsOf(live)].some(([key, { requestId }]) => key === id || requestId === id);
  if (isShown() || settling.has(id)) return;
  if (!findCall(live, questions)) {
    settling.add(id);
    await loadCalls();
    if (!settling.delete(id) || isShown()) return;
  }
  const call = findCall(live, questions);
  if (call) {
    noteToolQuestion(live, call);
    setRequestId(live, keyOf(call), id);
    return;
  }
  const card = questionCard(questions, id);
  addAskCard(live, id, { kind: "question", card: cardMessageOf(id, card) });
  notifyQuestion(live, card.subtitle || questions[0]?.header);
}

/** Finds the waiting tool call that asks these questions, among the calls whose request id is not known yet. */
function findCall(live: LiveThread, questions: readonly RuntimeQuestion[]): RuntimeToolPart | undefined {
  const calls = live.conversation.messages.flatMap(({ parts }) => [...parts.values()].filter(isOpenQuestion));
  const unnamed = calls.filter((call) => requestsOf(live).get(keyOf(call))?.requestId === undefined);
  return unnamed.find((part) => questionCardOf(part)?.subtitle === questions[0]?.question) ?? unnamed.at(-1);
}

/** Registers a question tool call as an open request. The projection creates its card from the call. */
export function noteToolQuestion(live: LiveThread, call: RuntimeToolPart): void {
  const card = questionCardOf(call);
  if (!card || requestsOf(live).has(keyOf(call))) return;
  addAskCard(live, keyOf(call), { kind: "question" });
  notifyQuestion(live, card.subtitle || card.title);
}

/** Whether the part is a question tool call that is waiting for the user's answer. */
export function isOpenQuestion(part: RuntimePart): part is RuntimeToolPart {
  return part.type === "tool" && questionCardOf(part) !== undefined;
}

function showPermissionRequest(live: LiveThread, request: RuntimePermissionRequest, title: string): void {
  const { id, permission, patterns } = request;
  if (requestsOf(live).has(id)) return;
  const options = ["Allow", "Always allow", "Deny"];
  const subtitle = requestDetailText(request);
  const card: ApprovalCard = { title, subtitle, options, requestId: id, tool: permission };
  addAskCard(live, id, { kind: "permission", card: cardMessageOf(id, card) });
  notifyThread(live, "approval", `${live.bot.project.name}: ${approvalTitle(card)}`, patterns.join(", "));
}

function notifyQuestion(live: LiveThread, question: string | undefined): void {
  const title = translate("notification.question", { name: live.bot.project.name });
  notifyThread(live, "question", title, question || "Open the thread to answer.");
}

function cardMessageOf(key: string, card: MessageCard): OptionsMessage {
  return { id: `ask:${key}`, role: "bot", kind: "options", at: Date.now(), card };
}

function requestDetailText({ permission, patterns }: RuntimePermissionRequest): string {
  const shown = isFileEditTool(permission) ? patterns.map(toDisplayWorkspacePath) : patterns;
  return shown.join("\n") || "The agent wants to use this tool.";
}

function keyOf({ id }: RuntimeToolPart): string {
  return `tool:${id}`;
}
