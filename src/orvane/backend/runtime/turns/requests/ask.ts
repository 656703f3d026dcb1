import type { RuntimeQuestion } from "@shared/runtime/events";
import type { RuntimePart, RuntimeToolPart } from "@shared/runtime/messages";
import { actionPolicy } from "@/lib/approvals/action-policy";
import { changesFiles, classifyApproval } from "@/lib/approvals/classify-approval";
import { undoSelfSetupRequest } from "@/lib/approvals/undo-self-setup";
import type { MessageCard } from "@/lib/records/card";
import type { OptionsMessage } from "@/lib/records/message";
import { toDisplayWorkspacePath } from "@/lib/workspace/display-path";
import { pullClientState } from "../../../sync/page-sync";
import { botIdOf } from "../../bots/bot-record";
import { readBotPrefs } from "../../preferences/bot-preferences";
import { threadApprovalMode } from "../../preferences/thread-preferences";
import { questionCardOf } from "../../projection/question-card";
import type { LiveThread } from "../../threads/live-threads";
import { notifyThread } from "../notify";
import { isOwnTurn } from "../own-turns";
import { addRuleNote } from "../rule-note";
import { replyToPermission, stopAfterRefusal } from "./answer";
import { nameRequest, openRequest, requestsOf } from "./open-requests";

/** A tool that the agent wants to use, and what it would touch. */
export interface AskedPermission {
  readonly id: string;
  readonly permission: string;
  readonly patterns: readonly string[];
}

/** Permissions that are being settled without the person. */
const settling = new Set<string>();

/** Settles a request for permission by the person's rules and approval level, or puts it before the person. */
export async function askPermission(live: LiveThread, asked: AskedPermission): Promise<void> {
  if (requestsOf(live).has(asked.id) || settling.has(asked.id)) return;
  const { bot, threadId } = live;
  const { kind, title } = classifyApproval(asked.permission, asked.patterns);
  // The device that began the turn may have changed the level just before, or settle the request itself.
  settling.add(asked.id);
  const isLevelKnown = isOwnTurn(live) || (await pullClientState());
  if (!settling.delete(asked.id)) return;
  const mode = threadApprovalMode(bot, threadId);
  const policy = actionPolicy(mode, readBotPrefs(botIdOf(bot)).approvalRules, kind);
  console.info(`[orvane live] ${threadId}: ${asked.permission} (${kind}) — ${policy}`);
  if (policy === "ask" || (policy === "allow" && !isLevelKnown)) return showPermission(live, asked, title);

  settling.add(asked.id);
  try {
    const reply = policy === "block" ? "reject" : mode === "full" ? "always" : "once";
    if (!(await replyToPermission(live, asked.id, reply))) return;
    if (policy === "block") {
      await stopAfterRefusal(
        live,
        `Blocked by your rules: ${title.replace(/\?$/, "")} — ${bot.project.name} stopped here`,
      );
    } else if (kind === "self") {
      const undo = undoSelfSetupRequest(asked.patterns.join("\n"));
      addRuleNote(live, { kind, text: "Changed its own setup", detail: detailOf(asked), undo });
    }
  } catch (problem) {
    console.warn(`[orvane live] ${threadId}: auto-approve failed, asking instead:`, problem);
    showPermission(live, asked, title);
  } finally {
    settling.delete(asked.id);
  }
}

/** The request has been settled elsewhere. */
export function forgetPermission(requestId: string): void {
  settling.delete(requestId);
}

/** Puts a question before the person, unless the tool call that asks it does so already. */
export function askQuestion(live: LiveThread, id: string, [question]: readonly RuntimeQuestion[]): void {
  const requests = [...requestsOf(live)];
  if (requests.some(([key, { requestId }]) => key === id || requestId === id)) return;
  const calls = live.conversation.messages.flatMap(({ parts }) => [...parts.values()].filter(isOpenQuestion));
  const unnamed = calls.filter((call) => requestsOf(live).get(keyOf(call))?.requestId === undefined);
  const call = unnamed.find((part) => questionCardOf(part)?.subtitle === question?.question) ?? unnamed.at(-1);
  if (call) {
    noteQuestionCall(live, call);
    nameRequest(live, keyOf(call), id);
    return;
  }
  const title = question?.header || "The agent has a question";
  const options = [...(question?.options ?? []).map(({ label }) => label), "Skip"];
  const card = cardRow(id, { title, subtitle: question?.question ?? "", options, requestId: id });
  openRequest(live, id, { kind: "question", card });
  notifyQuestion(live, question?.question || question?.header);
}

/** Notes a tool call that asks the person something. Its card is part of the call. */
export function noteQuestionCall(live: LiveThread, call: RuntimeToolPart): void {
  const card = questionCardOf(call);
  if (!card || requestsOf(live).has(keyOf(call))) return;
  openRequest(live, keyOf(call), { kind: "question" });
  notifyQuestion(live, card.subtitle || card.title);
}

/** Whether a tool call waits for the person's answer. */
export function isOpenQuestion(part: RuntimePart): part is RuntimeToolPart {
  return part.type === "tool" && questionCardOf(part) !== undefined;
}

function showPermission(live: LiveThread, asked: AskedPermission, title: string): void {
  const { id, permission, patterns } = asked;
  const options = ["Allow", "Always allow", "Deny"];
  const card = cardRow(id, { title, subtitle: detailOf(asked), options, requestId: id, tool: permission });
  openRequest(live, id, { kind: "permission", card });
  notifyThread(live, "approval", `${live.bot.project.name}: ${title}`, patterns.join(", "));
}

function notifyQuestion(live: LiveThread, question: string | undefined): void {
  notifyThread(live, "question", `${live.bot.project.name} has a question`, question || "Open the thread to answer.");
}

function cardRow(key: string, card: MessageCard): OptionsMessage {
  return { id: `ask:${key}`, role: "bot", kind: "options", at: Date.now(), card };
}

function detailOf({ permission, patterns }: AskedPermission): string {
  const shown = changesFiles(permission) ? patterns.map(toDisplayWorkspacePath) : patterns;
  return shown.join("\n") || "The agent wants to use this tool.";
}

function keyOf({ id }: RuntimeToolPart): string {
  return `tool:${id}`;
}
