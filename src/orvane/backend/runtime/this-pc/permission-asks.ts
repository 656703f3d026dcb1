import type { LocalComputerBridge } from "@shared/bridge/local-computer";
import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { showError } from "@/lib/notices/notices";
import type { ComputerAsk } from "@/lib/records/computer";
import { emitFrame, registerInitialFrames } from "../../events/page-events";
import { cloudApi, repeatIfConnectionLost } from "../../platform/cloud-api";
import { optionalText } from "../../platform/lenient-fields";
import { undefinedIfNotFound } from "../../platform/not-found";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { loadBotOfThread } from "../bots/load-bots";
import { liveRecordFor } from "../threads/live-threads";
import { addRow } from "../turns/publish";
import { localComputerBridge, readComputerState } from "./local-computer";
import { addAllowedThreadFolders, syncThreadFolders } from "./thread-folders";

const SEEN_MAX = 200;

const texts = z
  .array(z.unknown())
  .catch([])
  .transform((all) => all.filter((entry) => typeof entry === "string"));

const requestSchema = z.object({
  requestId: z.string(),
  sessionId: optionalText,
  capability: z.string().catch(""),
  requestedScope: z
    .object({ paths: texts, workingDir: optionalText, commands: texts })
    .catch({ paths: [], workingDir: undefined, commands: [] }),
});

type PermissionRequest = z.infer<typeof requestSchema>;
type Decision = "allow" | "deny";

/** The ids of the requests that this page has handled, oldest first. */
const seen = new Set<string>();
/** The functions that close the notices about answers that could not be sent, by request id. */
const failureNotices = new Map<string, () => void>();
/** The open questions by id. `settle` passes on the user's decision. */
const open = new Map<string, { readonly ask: ComputerAsk; readonly settle: (decision: Decision) => void }>();
let isListening = false;

/** Starts asking the user whenever a bot needs a permission on this computer that it does not have. */
export function installPermissionListener(): void {
  const bridge = localComputerBridge();
  if (!bridge || isListening) return;
  isListening = true;
  // A question may arrive before the UI has subscribed to the event stream.
  registerInitialFrames(() => Array.from(open.values(), ({ ask }) => ({ kind: "computer-ask", ask })));
  bridge.onPermissionRequest((delivered) => {
    const request = requestSchema.safeParse(delivered).data;
    if (request) void answerPermissionRequest(bridge, request);
  });
  // A reload closes open questions, so make the waiting bots send their requests again.
  bridge.announce().catch(ignored("the bots repeat their requests later anyway"));
}

/**
 * Answers a bot's permission request, unless this page has already handled it. The bot waits for the answer, so a
 * failure shows a notice with a retry button, and the user is asked again if the request is repeated.
 */
async function answerPermissionRequest(bridge: LocalComputerBridge, request: PermissionRequest): Promise<void> {
  const { requestId } = request;
  if (seen.has(requestId)) return;
  seen.add(requestId);
  const [oldest] = seen;
  if (seen.size > SEEN_MAX && oldest !== undefined) seen.delete(oldest);
  failureNotices.get(requestId)?.();
  failureNotices.delete(requestId);
  try {
    await handlePermissionRequest(bridge, request);
  } catch (error) {
    console.warn("[orvane computer] permission ask failed:", error);
    seen.delete(requestId);
    const closeNotice = showError(error, {
      title: "Your answer did not reach the bot on this computer",
      action: { label: translate("common.tryAgain"), run: () => void answerPermissionRequest(bridge, request) },
      shownMs: Number.POSITIVE_INFINITY,
    });
    failureNotices.set(requestId, closeNotice);
  }
}

async function handlePermissionRequest(bridge: LocalComputerBridge, request: PermissionRequest): Promise<void> {
  const { requestId, sessionId: threadId, capability } = request;
  const loadAskingBot = async () => (threadId ? loadBotOfThread(threadId) : undefined);
  let bot = await loadAskingBot().catch(ignored("the question then names no bot"));
  // This computer may still be paired with the account of the previous user. Ignore requests from that user's bots.
  if (!(await readComputerState())?.paired) return;
  const { commands, ...asked } = askTargets(request);
  const folders = await Promise.all(asked.folders.map((requested) => resolveFolder(bridge, requested)));
  const what = describePermissionAsk(request);
  const botName = bot?.project.name ?? "";
  const targets = folders.length > 0 ? folders.map(({ path }) => path) : commands;
  const ask = { id: requestId, botId: bot ? botIdOf(bot) : "", botName, capability, targets, commands };
  const decision = await askInPage(ask);
  if (decision === "allow") bot ??= await loadAskingBot(); // allowed folders are stored with the bot
  const approved = decision === "allow" ? await approveFolders(bridge, folders) : [];
  const allowed = approved.map(({ path }) => path);
  const isAllowed = decision === "allow" && (folders.length === 0 || allowed.length > 0);
  const path = `/tunnel/permission-requests/${encodeURIComponent(requestId)}`;
  const place = [botName || "A bot", threadId].filter(Boolean).join("/");
  const postNotice = (text: string) => bot && threadId && postComputerNotice(bot, threadId, text);
  if (!isAllowed) {
    await sendDecision(`${path}/deny`);
    console.info(`[orvane computer] refused ${capability} for ${place}`);
    postNotice(`Refused ${what} on this computer.`);
    return;
  }
  if (bot && threadId) {
    addAllowedThreadFolders(bot, threadId, allowed, (await readComputerState())?.platform ?? "");
  }
  await syncThreadFolders(); // the worker must know the new folders before the bot's call continues
  await sendDecision(`${path}/approve`, { scope: grantedScopeOf(request, approved) });
  const shown = allowed.length > 0 ? allowed.join(", ") : commands.join("; ");
  console.info(`[orvane computer] allowed ${[capability, shown].filter(Boolean).join(" ")} for ${place}`);
  postNotice(
    allowed.length > 0
      ? `Allowed ${allowed.join(", ")} on this computer for this thread.`
      : `Allowed ${what} on this computer.`,
  );
}

/**
 * Sends the user's decision. The platform responds with 404 if it already has a decision, or if the bot no longer
 * waits.
 */
async function sendDecision(path: string, body?: object): Promise<void> {
  await repeatIfConnectionLost(() => undefinedIfNotFound(cloudApi.post(path, body)));
}

interface RequestedFolder {
  readonly requested: string;
  /** The folder's path with symbolic links resolved. The user is asked about this path. */
  readonly path: string;
}

async function resolveFolder(bridge: LocalComputerBridge, requested: string): Promise<RequestedFolder> {
  return { requested, path: (await bridge.checkFolder(requested)).path };
}

/**
 * Approves folders on this computer, for which the shell asks the user as well. Returns those that the user has
 * approved.
 */
async function approveFolders(
  bridge: LocalComputerBridge,
  folders: readonly RequestedFolder[],
): Promise<readonly RequestedFolder[]> {
  const approved: RequestedFolder[] = [];
  for (const folder of folders) {
    try {
      const isApproved = (await bridge.checkFolder(folder.path)).approved;
      if (isApproved || (await bridge.allowFolder(folder.path))) approved.push(folder);
    } catch (error) {
      console.warn("[orvane computer] folder not approved locally:", error);
    }
  }
  return approved;
}

/** The scope to grant: the requested one without the folders that the user did not approve. */
function grantedScopeOf(
  { capability, requestedScope }: PermissionRequest,
  approved: readonly RequestedFolder[],
): object {
  if (capability !== "filesystem") return requestedScope;
  return { paths: [...new Set(approved.flatMap(({ requested, path }) => [requested, path]))] };
}

function askTargets({ requestedScope: { paths, workingDir, commands } }: PermissionRequest): {
  readonly folders: readonly string[];
  readonly commands: readonly string[];
} {
  return { folders: [...paths, ...(workingDir === undefined ? [] : [workingDir])], commands };
}

/** Describes the requested action for the note in the thread, which is always in English. */
function describePermissionAsk(request: PermissionRequest): string {
  const { folders, commands } = askTargets(request);
  switch (request.capability) {
    case "filesystem":
      return folders.length > 0 ? `use ${folders.join(", ")}` : "use your files";
    case "shell":
      return commands.length > 0 ? `run "${commands.join("; ")}"` : "run commands";
    case "zoravar":
      return "use your screen, mouse and keyboard";
    default:
      return `use ${request.capability}`;
  }
}

/** Asks the user in the app's window. Resolves to their decision. */
function askInPage(request: Omit<ComputerAsk, "wasWindowActive">): Promise<Decision> {
  // Check the focus first, because the request also brings the window forward, usually before the dialog is rendered.
  const ask = { ...request, wasWindowActive: document.hasFocus() };
  return new Promise((resolve) => {
    const settleAsk = (decision: Decision) => {
      emitFrame({ kind: "computer-ask.done", id: ask.id });
      resolve(decision);
    };
    open.set(ask.id, { ask, settle: settleAsk });
    emitFrame({ kind: "computer-ask", ask });
    desktopBridge()?.focusWindow?.().catch(ignored("the question stays open in the window"));
  });
}

/** Answers an open question. Returns false if there is no open question with this id. */
export function answerComputerAsk(id: string, decision: Decision): boolean {
  const question = open.get(id);
  open.delete(id);
  question?.settle(decision);
  return question !== undefined;
}

export function askToShareFolder(bot: BotRecord, folder: string): Promise<Decision> {
  return askInPage({
    id: `link-${crypto.randomUUID()}`,
    botId: botIdOf(bot),
    botName: bot.project.name,
    capability: "filesystem",
    targets: [folder],
    commands: [],
  });
}

function postComputerNotice(bot: BotRecord, threadId: string, text: string): void {
  const at = Date.now();
  const row = { id: `computer-permission:${at}`, role: "bot", kind: "text", text, at, turnTerminal: true } as const;
  addRow(liveRecordFor(bot, threadId), row);
}
