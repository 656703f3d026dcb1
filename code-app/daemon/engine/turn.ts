import { setTimeout as sleep } from "node:timers/promises";
import type {
  AgentRecord,
  PermissionRequest,
  PermissionResponse,
  TimelineItem,
  ToolServers,
  Workspace,
} from "@shared/code/daemon-protocol";
import { reasonOf } from "@shared/errors/reason";
import { HELP_ENTRIES, type Step, understand } from "@shared/grammar/grammar";
import { FAST_MODEL } from "./providers";
import { type Tool, toolFor } from "./tools";

export interface TurnContext {
  /** Read at each step: the mode can change during a turn. */
  readonly agent: AgentRecord;
  readonly workspace: Workspace;
  readonly toolServers: ToolServers;
  readonly signal: AbortSignal;
  readonly append: (item: TimelineItem) => void;
  readonly ask: (request: Omit<PermissionRequest, "id">) => Promise<PermissionResponse>;
}

const WORD_INTERVAL_MS = 15;
/** A longer reply is streamed in larger pieces. */
const MAX_PIECES = 300;
const SENTENCES: ReadonlySet<Step["does"]> = new Set([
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

/** The user refused something; the rest of the turn is skipped. */
class Refusal extends Error {}

/** Runs the steps of one message in order. Rejects when a step fails the turn, or when the turn is stopped. */
export async function runTurn(text: string, context: TurnContext): Promise<void> {
  const turn = new Turn(context);
  try {
    await turn.run(stepsOf(text));
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    await turn.say(error.message);
  }
}

function stepsOf(text: string): Step[] {
  return understand(text).tasks.flat();
}

class Turn {
  readonly #context: TurnContext;
  #isPlanApproved = false;
  #hasSpoken = false;

  constructor(context: TurnContext) {
    this.#context = context;
  }

  async run(steps: readonly Step[]): Promise<void> {
    if (steps.length === 0) return this.say(help());
    const { agent } = this.#context;
    const tools = steps.flatMap((step) => toolFor(step, this.#context) ?? []);
    const titles = tools.map(({ title }) => title);
    if (agent.thinkingOptionId === "high" && tools.length > 0) this.#think(`In order: ${titles.join("; ")}.`);
    if (agent.currentModeId === "plan" && tools.some(({ effect }) => effect !== "read"))
      await this.#proposePlan(titles);
    for (const step of steps) await this.#step(step);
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

  async #step(step: Step): Promise<void> {
    const { signal } = this.#context;
    signal.throwIfAborted();
    const tool = toolFor(step, this.#context);
    if (tool) return this.#use(tool);
    switch (step.does) {
      case "say":
        return this.say(step.text);
      case "think":
        for (let second = 1; second <= step.seconds; second++) {
          this.#think(second === 1 ? "Thinking it over." : " Still thinking.");
          await sleep(1000, undefined, { signal });
        }
        return this.say("I have thought it over.");
      case "ask":
        return this.#askQuestion(step.question, step.options);
      case "plan":
        await this.#proposePlan(step.items);
        for (const item of step.items.slice(0, step.until)) {
          const steps = stepsOf(item);
          if (steps.length === 0) await this.say(`I skipped “${item}”: it is not one of my sentences.`);
          for (const inner of steps) await this.#step(inner);
        }
        return;
      case "fail":
        throw new Error(step.error);
      default:
        return this.say(help());
    }
  }

  #think(text: string): void {
    this.#context.append({ type: "reasoning", text });
  }

  async #use(tool: Tool): Promise<void> {
    const { append, signal } = this.#context;
    const call = { type: "tool_call", callId: crypto.randomUUID(), name: tool.name } as const;
    if (this.#mustAsk(tool)) await this.#askPermission(tool);
    append({ ...call, status: "running", detail: tool.detail });
    let result: Awaited<ReturnType<Tool["run"]>>;
    try {
      result = await tool.run();
    } catch (error) {
      append({ ...call, status: signal.aborted ? "canceled" : "failed", detail: tool.detail });
      throw new Error(`${tool.title} failed: ${reasonOf(error)}`);
    }
    append({
      ...call,
      status: result.failed ? "failed" : "completed",
      detail: { ...tool.detail, output: result.output },
    });
    await this.say(result.summary);
  }

  #mustAsk({ effect, name, detail }: Tool): boolean {
    const { agent, workspace } = this.#context;
    const mode = agent.currentModeId;
    if (effect === "read" || mode === "bypass") return false;
    if (effect === "edit" && (mode === "acceptEdits" || this.#isPlanApproved)) return false;
    return !workspace.allowed.some(({ toolName, ruleContent }) => toolName === name && ruleContent === detail.command);
  }

  /** "Always allow" covers one exact command, or one kind of file change. */
  async #askPermission({ name, title, detail, preview }: Tool): Promise<void> {
    const { behavior } = await this.#context.ask({
      name,
      kind: "tool",
      title: detail.command ? "Run a command" : title,
      description: preview,
      detail,
      input: { command: detail.command, file_path: detail.filePath },
      suggestions: [{ type: "addRules", behavior: "allow", rules: [{ toolName: name, ruleContent: detail.command }] }],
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

function help(): string {
  const examples = HELP_ENTRIES.filter(({ example }) => stepsOf(example).some(({ does }) => SENTENCES.has(does)));
  const lines = examples.map(({ example }) => example).join("\n");
  return `I am the local small agent and understand only sentences like these, one on each line:\n\n~~~\n${lines}\n~~~`;
}
