import { stat } from "node:fs/promises";
import { basename } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type {
  AgentRecord,
  PermissionRequest,
  PermissionResponse,
  TimelineItem,
  ToolServers,
  Workspace,
} from "@shared/code/daemon-protocol";
import type { PromptPicture } from "@shared/design-agent/turns";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { HELP_ENTRIES } from "@shared/grammar/forms";
import type { PlatformSignIn } from "../platform-sign-in";
import { CommandOutput } from "./command";
import { DesignFolder, type SeenBoards } from "./design/design-folder";
import { DesignWork } from "./design/design-work";
import { isHandOver, isNudge, parsePagePrompt, type Selection, splitSelection } from "./design/page-prompts";
import { DESIGN_EXAMPLES } from "./design/sentences";
import { findGitFile, requireFolder, resolveInFolder } from "./folder";
import { FAST_MODEL } from "./providers";
import { parseSteps, type TurnStep } from "./steps";
import { createToolCall, serverTool, type Tool } from "./tools";

/** The state that an engine keeps between the turns of a chat, until the daemon exits. */
export class TurnMemory {
  readonly seenBoards: SeenBoards = new Map();
  readonly changedBoards = new Set<string>();
  /** The remaining steps of a stopped or failed turn. */
  unfinished: readonly TurnStep[] = [];
}

export interface TurnContext {
  /** The agent's record. Read it at each step, because the mode can change during a turn. */
  readonly agent: AgentRecord;
  readonly workspace: Workspace;
  /** The paths of the message's files, relative to the folder. */
  readonly files: readonly string[];
  readonly images?: readonly PromptPicture[];
  readonly toolServers: ToolServers;
  readonly signIn?: Pick<PlatformSignIn, "session">;
  readonly memory: TurnMemory;
  readonly signal: AbortSignal;
  readonly append: (item: TimelineItem) => void;
  readonly ask: (request: Omit<PermissionRequest, "id">) => Promise<PermissionResponse>;
}

const WORD_INTERVAL_MS = 15;
const OUTPUT_INTERVAL_MS = 200;
/** The pause between changes of a design, so that the user can follow them. */
const EDIT_PAUSE_MS = 1000;
/** The maximum number of pieces in which a reply is streamed. Longer replies have larger pieces. */
const MAX_PIECES = 300;
const SENTENCES: ReadonlySet<TurnStep["does"]> = new Set([
  "run",
  "read",
  "write",
  "replace",
  "list",
  "search",
  "delete",
  "say",
  "think",
  "ask",
  "plan",
  "fail",
]);

/** A tool call or design edit that the user is asked about. */
type AskedWork = Pick<Tool, "title" | "effect" | "version">;

/** Thrown when the user denies a permission. The rest of the turn is skipped. */
class Refusal extends Error {}

/** Runs the steps of one message in order. Rejects when a step fails the turn, or when the turn is stopped. */
export async function runTurn(prompt: string, context: TurnContext): Promise<void> {
  const { workspace } = context;
  workspace.folderId = await requireFolder(workspace.folder);
  const { text, selection } = splitSelection(prompt);
  const turn = new Turn(context, selection);
  try {
    await turn.respond(text);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    await turn.say(error.message);
  }
}

class Turn {
  readonly #context: TurnContext;
  readonly #folder: DesignFolder;
  readonly #design: DesignWork;
  #hasDesign = false;
  #isPlanApproved = false;
  #hasSpoken = false;

  constructor(context: TurnContext, selection: Selection | undefined) {
    const { agent, workspace, memory, signal } = context;
    this.#context = context;
    this.#folder = new DesignFolder(workspace.folder, memory.seenBoards);
    this.#design = new DesignWork({
      folder: this.#folder,
      selection,
      changedBoards: memory.changedBoards,
      use: (tool) => this.#runTool(tool),
      say: (text) => this.say(text),
      pause: () => sleep(agent.model === FAST_MODEL ? EDIT_PAUSE_MS / 10 : EDIT_PAUSE_MS, undefined, { signal }),
      viewTool: (board, summarize) => serverTool("canvas_view", JSON.stringify({ board }), context, summarize),
    });
  }

  async respond(text: string): Promise<void> {
    const { memory, files } = this.#context;
    if (files.length > 0) await this.say(await describeFiles(this.#context));
    this.#hasDesign = (await this.#folder.readManifest().catch(ignored("the folder holds no design"))) !== undefined;
    const hint = helpText(this.#hasDesign);
    const textWithoutSteps = files.length > 0 ? "" : hint;
    if (!this.#hasDesign) return this.#run(parseSteps(text, false), textWithoutSteps);
    if (isHandOver(text)) return this.#design.listBoards();
    if (isNudge(text)) return this.#run(memory.unfinished, "Nothing was left to do.");
    const step = parsePagePrompt(text, this.#context.images ?? []);
    await this.#run(step ? [step] : parseSteps(text, true), textWithoutSteps);
  }

  async #run(steps: readonly TurnStep[], textWithoutSteps: string): Promise<void> {
    if (steps.length === 0) return textWithoutSteps ? this.say(textWithoutSteps) : undefined;
    const { agent, memory } = this.#context;
    const work = steps.flatMap((step): AskedWork | [] =>
      step.does === "edit-design" || step.does === "generate-image"
        ? { title: step.title, effect: "edit" }
        : (createToolCall(step, this.#context) ?? []),
    );
    const titles = work.map(({ title }) => title);
    if (agent.thinkingOptionId === "high" && titles.length > 0)
      this.#appendReasoning(`In order: ${titles.join("; ")}.`);
    if (agent.currentModeId === "plan" && work.some(({ effect }) => effect !== "read")) {
      await requireSameFiles(work, () => this.#proposePlan(titles));
    }
    for (const [index, step] of steps.entries()) {
      memory.unfinished = steps.slice(step.does === "stay-silent" ? index + 1 : index);
      await this.#runStep(step);
    }
    memory.unfinished = [];
    await this.#design.checkChangedBoards();
  }

  async say(text: string): Promise<void> {
    const { agent, append, signal } = this.#context;
    const words = `${this.#hasSpoken ? "\n\n" : ""}${text}`.split(/(?<=\s)(?=\S)/);
    this.#hasSpoken = true;
    const size = agent.model === FAST_MODEL ? words.length : Math.ceil(words.length / MAX_PIECES);
    for (let start = 0; start < words.length; start += size) {
      append({ type: "assistant_message", text: words.slice(start, start + size).join("") });
      await sleep(WORD_INTERVAL_MS, undefined, { signal });
    }
  }

  async #runStep(step: TurnStep): Promise<void> {
    const { signal } = this.#context;
    signal.throwIfAborted();
    const tool = createToolCall(step, this.#context);
    if (tool) return this.#runTool(tool);
    switch (step.does) {
      case "say":
        return this.say(step.text);
      case "think":
        for (let second = 1; second <= step.seconds; second++) {
          this.#appendReasoning(second === 1 ? "Thinking it over." : " Still thinking.");
          await sleep(1000, undefined, { signal });
        }
        return this.say("I have thought it over.");
      case "ask":
        return this.#askQuestion(step.question, step.options);
      case "plan": {
        const plan = step.items
          .slice(0, step.until)
          .map((item) => ({ item, steps: parseSteps(item, this.#hasDesign) }));
        const work = plan.flatMap(({ steps }) => steps.flatMap((inner) => createToolCall(inner, this.#context) ?? []));
        await requireSameFiles(work, () => this.#proposePlan(step.items));
        for (const { item, steps } of plan) {
          if (steps.length === 0) await this.say(`I skipped “${item}”: it is not one of my sentences.`);
          for (const inner of steps) await this.#runStep(inner);
        }
        return;
      }
      case "edit-design":
        return this.#design.edit(step.edit);
      case "generate-image":
        return this.#design.generateImage(step, this.#context.signIn?.session, signal);
      case "show-picture":
        return this.say(`![${basename(step.path)}](${step.path})`);
      case "stay-silent":
        await this.say(`I stay silent for ${step.seconds} seconds.`);
        await sleep(step.seconds * 1000, undefined, { signal });
        return this.say("I am back.");
      case "fail":
        throw new Error(step.error);
      default:
        return this.say(helpText(this.#hasDesign));
    }
  }

  #appendReasoning(text: string): void {
    this.#context.append({ type: "reasoning", text });
  }

  async #runTool(tool: Tool): Promise<void> {
    const { append, signal } = this.#context;
    const call = { type: "tool_call", callId: crypto.randomUUID(), name: tool.name } as const;
    const { effect, detail } = tool;
    const isEdit = effect === "edit" && detail.filePath !== undefined;
    const gitFile = isEdit ? await findGitFile(this.#context.workspace.folder, detail.filePath) : undefined;
    if (this.#needsPermission(tool, gitFile)) {
      await requireSameFiles([tool], () => this.#askPermission(tool, gitFile));
    }
    append({ ...call, status: "running", detail: tool.detail });
    const output = new CommandOutput();
    const sendOutput = () => {
      const added = output.takeNewStart();
      if (added) append({ ...call, status: "running", detail: { ...tool.detail, output: added } });
    };
    const timer = setInterval(sendOutput, OUTPUT_INTERVAL_MS);
    let result: Awaited<ReturnType<Tool["run"]>>;
    try {
      result = await tool.run(output).finally(() => {
        clearInterval(timer);
        sendOutput();
      });
    } catch (error) {
      const status = signal.aborted ? "canceled" : "failed";
      append({ ...call, status, detail: { ...tool.detail, output: output.end } });
      throw new Error(`${tool.title} failed: ${reasonOf(error)}`);
    }
    append({
      ...call,
      status: result.failed ? "failed" : "completed",
      detail: { ...tool.detail, output: result.output ?? output.end },
    });
    if (result.summary) await this.say(result.summary);
  }

  #needsPermission(tool: Tool, gitFile: string | undefined): boolean {
    const { effect } = tool;
    const { agent, workspace } = this.#context;
    const mode = agent.currentModeId;
    if (effect === "read" || mode === "bypass") return false;
    if (effect === "edit" && !gitFile && (mode === "acceptEdits" || this.#isPlanApproved)) return false;
    const subject = ruleSubject(tool, gitFile);
    return !workspace.allowed.some(({ toolName, ruleContent }) => toolName === tool.name && ruleContent === subject);
  }

  async #askPermission(tool: Tool, gitFile: string | undefined): Promise<void> {
    const { name, title, detail: given, preview } = tool;
    const detail = gitFile ? { ...given, filePath: gitFile } : given;
    const change = name === "delete" ? "Delete" : "Change";
    const { behavior } = await this.#context.ask({
      name,
      kind: "tool",
      title: detail.command ? "Run a command" : gitFile ? `${change} ${gitFile}` : title,
      description: preview,
      detail,
      // Do not add the arguments from `detail.input`: one that is named "plan" or "questions" would change the card.
      input: { command: detail.command, file_path: detail.filePath },
      suggestions: [
        { type: "addRules", behavior: "allow", rules: [{ toolName: name, ruleContent: ruleSubject(tool, gitFile) }] },
      ],
    });
    if (behavior === "deny") throw new Refusal("You denied that, so I stopped here.");
  }

  async #proposePlan(items: readonly string[]): Promise<void> {
    const plan = items.map((item, index) => `${index + 1}. ${item}`).join("\n");
    const { behavior } = await this.#context.ask({
      name: "plan",
      kind: "plan",
      title: "Approve this plan",
      input: { plan },
      metadata: { planText: plan },
      actions: [
        { id: "reject", label: "Reject", behavior: "deny" },
        { id: "implement", label: "Approve", behavior: "allow", intent: "implement", variant: "primary" },
      ],
    });
    if (behavior === "deny") throw new Refusal("You rejected the plan, so I stopped here.");
    this.#isPlanApproved = true;
  }

  async #askQuestion(question: string, options: readonly string[]): Promise<void> {
    const questions = [
      { header: "Question", question, options: options.map((label) => ({ label })), allowOther: true },
    ];
    const response = await this.#context.ask({
      name: "question",
      kind: "question",
      title: question,
      input: { questions },
    });
    const [answer] = Object.values(response.updatedInput?.answers ?? {});
    await this.say(response.behavior === "allow" && answer ? `You answered: ${answer}` : "You gave no answer.");
  }
}

/**
 * Asks the user with `ask`. Rejects if a file that `work` replaces has changed meanwhile: the work would overwrite what
 * the user has just saved.
 */
async function requireSameFiles(work: readonly AskedWork[], ask: () => Promise<void>): Promise<void> {
  const readVersions = () => Promise.all(work.map(({ version }) => version?.()));
  const before = await readVersions();
  await ask();
  const after = await readVersions();
  const changed = work.find((_one, index) => after[index] !== before[index]);
  if (!changed) return;
  throw new Error(`${changed.title} failed: the file has changed since I asked you, so it was left unchanged`);
}

/**
 * Returns what "Always allow" applies to: the exact command or path that the permission request shows. For a tool
 * without either, returns undefined: "Always allow" then applies to every call of the tool.
 */
function ruleSubject({ detail }: Tool, gitFile: string | undefined): string | undefined {
  return detail.command ?? gitFile ?? detail.filePath;
}

async function describeFiles({ files, workspace }: TurnContext): Promise<string> {
  const lines = files.map(async (file) => {
    const { size } = await stat(await resolveInFolder(workspace.folder, file));
    return `- \`${file}\` (${Math.ceil(size / 1024)} KB)`;
  });
  return `You sent me:\n\n${(await Promise.all(lines)).join("\n")}`;
}

function helpText(hasDesign: boolean): string {
  const examples = HELP_ENTRIES.map(({ example }) => example).filter((example) =>
    parseSteps(example, false).some(({ does }) => SENTENCES.has(does)),
  );
  const lines = [...(hasDesign ? DESIGN_EXAMPLES : []), ...examples].join("\n");
  return `I am the local small agent and understand only sentences like these, one on each line:\n\n~~~\n${lines}\n~~~`;
}
