import { bestMatch, similarity } from "../browser/best-match";
import { ToolError } from "../tools/tool";
import { type Decisions, RouterError } from "./decisions";
import { isIrreversible } from "./irreversible";
import type { FastControl, Step, Surface, View } from "./surface";

const MAX_CANDIDATES = 60;
/** The minimum score for a control to be used. */
const ENOUGH = 0.5;
/** The minimum difference between the scores of two controls with the same label; below it, the choice is ambiguous. */
const TOO_CLOSE = 0.02;
const MAX_FRUITLESS = 3;

const HUMAN_CHECK =
  /captcha|verify (?:that )?you(?:'re| are) (?:a )?human|are you a robot|not a robot|unusual traffic/i;
const FIELDS: ReadonlySet<string> = new Set(["textbox", "searchbox", "combobox", "spinbutton", "listbox"]);

export interface FastJob {
  readonly goal: string;
  /** The texts to enter, by field name. */
  readonly values: Readonly<Record<string, string>>;
  readonly maxSteps: number;
  /** Whether the user has explicitly asked for an irreversible action. */
  readonly allowIrreversible: boolean;
}

export interface FastOutcome {
  readonly status:
    | "done"
    | "stuck"
    | "unsure"
    | "blocked"
    | "max_steps"
    | "error"
    | "needs_confirmation"
    | "needs_value";
  /** Explains to the agent what happened and what to do next. */
  readonly message: string;
  /** The label of the control that the message refers to. */
  readonly control?: string;
  /** The names of the fields for which a value is missing. */
  readonly fields?: readonly string[];
}

interface JobContext {
  readonly surface: Surface;
  readonly decisions: Pick<Decisions, "scoreQuestions">;
  /** Receives one line for each performed step. */
  readonly steps: string[];
  readonly signal: AbortSignal;
}

/**
 * Repeatedly reads the view, chooses a step and performs it, until the goal is reached or the agent or user must
 * decide.
 */
export function runFastJob(job: FastJob, context: JobContext): Promise<FastOutcome> {
  return new JobRun(job, context).run();
}

class JobRun {
  readonly #job: FastJob;
  readonly #context: JobContext;
  /** The `key` of each entry that has been filled in (see `findEntries`), so that none is filled in twice. */
  readonly #typed = new Set<string>();
  /** Controls that did not change the view or could not be used, by view. */
  readonly #useless = new Set<string>();
  #fruitless = 0;
  /** The last click, whose effect is checked in the next view. */
  #lastClick: { readonly control: FastControl; readonly state: string } | undefined;
  /** The values just entered, for which suggestions may appear. */
  #lastTexts: readonly string[] = [];
  /** The search field just filled in, if it has no search button. */
  #lastSearch: string | undefined;

  constructor(job: FastJob, context: JobContext) {
    this.#job = job;
    this.#context = context;
  }

  async run(): Promise<FastOutcome> {
    const { surface, steps, signal } = this.#context;
    while (steps.length < this.#job.maxSteps) {
      const view = await surface.observe(signal);
      const state = fingerprintOf(view);
      this.#judgeLastClick(state, view.hasDownloaded === true);
      if (this.#fruitless >= MAX_FRUITLESS) return { status: "stuck", message: "The last clicks changed nothing." };
      if (HUMAN_CHECK.test(view.text)) {
        return {
          status: "blocked",
          message: "The page wants to know whether a human is there. Ask the user to answer it.",
        };
      }
      if ((await this.#finishTyping(view)) || (await this.#fillFields(view))) continue;
      const outcome = await this.#clickNextControl(view, state);
      if (outcome) return outcome;
    }
    return { status: "max_steps", message: `${this.#job.maxSteps} steps were not enough.` };
  }

  #judgeLastClick(state: string, hasDownloaded: boolean): void {
    const hasChanged = state !== this.#lastClick?.state;
    // Also exclude a control that has started a download, so that no file is downloaded twice.
    if (this.#lastClick && !hasChanged) this.#useless.add(state + this.#lastClick.control.ref);
    if (this.#lastClick) this.#fruitless = hasChanged || hasDownloaded ? 0 : this.#fruitless + 1;
    this.#lastClick = undefined;
  }

  /**
   * Selects the suggestion for a value that was just entered, or submits the search. Returns whether there was anything
   * to do.
   */
  async #finishTyping(view: View): Promise<boolean> {
    const suggestion = findSuggestion(view, this.#lastTexts);
    const search = view.controls.find(({ label, value }) => label === this.#lastSearch && value);
    this.#lastTexts = [];
    this.#lastSearch = undefined;
    if (suggestion) await this.#perform({ action: "click", control: suggestion });
    else if (search) await this.#perform({ action: "press", control: search, text: "Enter" });
    return suggestion !== undefined || search !== undefined;
  }

  /** Enters the values that match fields of the view and are not entered yet. Returns whether there were any. */
  async #fillFields(view: View): Promise<boolean> {
    const entries = findEntries(view, this.#job.values).filter(({ key }) => !this.#typed.has(key));
    for (const { key, ...step } of entries.slice(0, this.#job.maxSteps - this.#context.steps.length)) {
      this.#typed.add(key);
      if (!(await this.#perform(step))) break;
      if (step.action === "fill") this.#lastTexts = [...this.#lastTexts, step.text];
      if (isSearchField(step.control) && !step.control.submits) this.#lastSearch = step.control.label;
    }
    return entries.length > 0;
  }

  /** Clicks the control that leads towards the goal. Returns the outcome if the job ends instead. */
  async #clickNextControl(view: View, state: string): Promise<FastOutcome | undefined> {
    const candidates = view.controls.filter(
      ({ ref, notes, value, role }) =>
        !this.#useless.has(state + ref) && !notes.includes("disabled") && !(FIELDS.has(role) && value),
    );
    const choice = await this.#choose(candidates, view);
    if ("status" in choice) return choice;
    const { control } = choice;
    if (FIELDS.has(control.role)) return needsValue([control.label]);
    const missing = view.controls.filter(
      (field) =>
        control.submits === control.label &&
        field.submits === control.label &&
        isRequiredAndEmpty(field, this.#typed, view),
    );
    if (missing.length > 0) return needsValue(missing.map(({ label }) => label));
    if (!this.#job.allowIrreversible && (await this.#mayBeIrreversible(control, view))) {
      return {
        status: "needs_confirmation",
        message: `The next click would be "${control.label}", which can't be taken back. Do it only if the user asked for exactly that.`,
        control: describeControl(control),
      };
    }
    const isCheck = control.role === "checkbox" || control.role === "radio";
    if (await this.#perform({ action: isCheck ? "check" : "click", control })) this.#lastClick = { control, state };
    else this.#useless.add(state + control.ref);
    return undefined;
  }

  /** Performs a step and returns whether it succeeded. After a failure, the next view shows the current state. */
  async #perform(step: Step): Promise<boolean> {
    const { surface, steps, signal } = this.#context;
    signal.throwIfAborted();
    try {
      await surface.perform(step, signal);
    } catch (error) {
      signal.throwIfAborted();
      if (!(error instanceof ToolError) || ["UNSUPPORTED", "BUSY", "STOPPED"].includes(error.code)) throw error;
      if (++this.#fruitless >= MAX_FRUITLESS) throw error;
      return false;
    }
    // Leave out the entered text, because it is the user's private data.
    steps.push(`${step.action} ${describeControl(step.control)}`);
    return true;
  }

  async #choose(
    candidates: readonly FastControl[],
    view: View,
  ): Promise<{ readonly control: FastControl } | FastOutcome> {
    const { decisions, steps, signal } = this.#context;
    const { goal } = this.#job;
    const asked = [...candidates]
      .map((control, place) => ({ control, place, score: similarity(control.label, goal) }))
      .sort((one, other) => other.score - one.score || one.place - other.place)
      .slice(0, MAX_CANDIDATES);
    const answers = await decisions.scoreQuestions(
      {
        state: { goal, steps, page: pageOf(view) },
        questions: {
          reached: {
            type: "noul",
            instructions: "Has the goal been reached?",
            criteria: { true: "Everything that the goal asks for has been done.", false: "Something is left to do." },
          },
          ...Object.fromEntries(
            asked.map(({ control }) => [
              control.ref,
              {
                type: "noul" as const,
                instructions: "Is this the control to use next for the goal?",
                criteria: {
                  true: describeControl(control),
                  false: "Another one comes first, or the goal has been reached.",
                },
              },
            ]),
          ),
        },
      },
      signal,
    );
    const ranked = asked
      .map(({ control }) => ({ control, score: answers[control.ref] ?? 0 }))
      .sort((one, other) => other.score - one.score);
    const [best, second] = ranked;
    const reached = answers.reached ?? 0;
    if (!best || best.score < ENOUGH || reached > best.score) {
      if (reached >= ENOUGH && steps.length > 0)
        return { status: "done", message: "The goal seems to be reached. Check the result." };
      return { status: steps.length > 0 ? "stuck" : "unsure", message: "No control here leads on to the goal." };
    }
    if (second && second.control.label === best.control.label && best.score - second.score < TOO_CLOSE) {
      const both = [best, second].map(({ control }) => describeControl(control)).join(" or ");
      return { status: "unsure", message: `It is unclear which one is meant: ${both}. Name it in the goal.` };
    }
    return best;
  }

  async #mayBeIrreversible(control: FastControl, view: View): Promise<boolean> {
    const { decisions, steps, signal } = this.#context;
    const known = isIrreversible(control);
    if (known !== "unknown") return known;
    const claim = `There is a risk: pressing ${describeControl(control)} pays, orders, books, sends, posts or deletes something.`;
    const question = {
      type: "noul" as const,
      instructions: "Would pressing this control do something that can't be taken back?",
      criteria: { true: claim, false: "It only leads on, and all can still be changed." },
    };
    const state = { goal: this.#job.goal, steps, page: pageOf(view) };
    const { risk = 1 } = await decisions.scoreQuestions({ state, questions: { risk: question } }, signal);
    return risk >= 0.3;
  }
}

/** Returns the outcome of a job that threw an error. */
export function failedOutcome(error: unknown): FastOutcome {
  if (error instanceof RouterError)
    return { status: "error", message: `${error.message} Go on with the ordinary tools.` };
  if (error instanceof ToolError) return { status: "error", message: error.message };
  throw error;
}

/** Returns what the decision model learns about a view. */
function pageOf({ title, text, embeddedText }: View): { readonly title: string; readonly text: string } {
  return { title, text: [text, embeddedText].filter(Boolean).join("\n") };
}

/** Returns a string that identifies the content of a view, to detect changes. */
function fingerprintOf({ place, text, embeddedText, controls }: View): string {
  return JSON.stringify([place, text, embeddedText, controls.map(({ label, value, notes }) => [label, value, notes])]);
}

/** Returns the fields that match one of the values, with the text to enter. */
function findEntries(view: View, values: FastJob["values"]) {
  const fields = view.controls.filter(({ role, notes }) => FIELDS.has(role) && !notes.includes("disabled"));
  const taken = new Set<FastControl>();
  return Object.entries(values).flatMap(([name, text]) => {
    const free = fields.filter((field) => !taken.has(field));
    const control =
      bestMatch(free, ({ label }) => label, name) ??
      free.find(({ label }) => similarity(name, label) >= ENOUGH) ??
      free.find((field) => mentionsSearch(name) && isSearchField(field));
    if (!control || control.value === text) return [];
    taken.add(control);
    const isList = control.notes.some((note) => note.startsWith("options:"));
    const action = isList ? ("select" as const) : ("fill" as const);
    return [{ key: `${view.place} ${control.label} ${name}`, action, control, text }];
  });
}

/** Returns the suggestion that appeared for a value that was just entered. */
function findSuggestion({ controls }: View, texts: readonly string[]): FastControl | undefined {
  const appeared = controls.filter(
    (control) => control.isNew && !FIELDS.has(control.role) && isIrreversible(control) === false,
  );
  return texts.map((text) => bestMatch(appeared, ({ label }) => label, text)).find(Boolean);
}

function isRequiredAndEmpty(field: FastControl, typed: ReadonlySet<string>, view: View): boolean {
  if (!field.isRequired || !FIELDS.has(field.role) || field.value) return false;
  return !(field.isPassword && [...typed].some((key) => key.startsWith(`${view.place} ${field.label} `)));
}

function isSearchField({ role, label }: FastControl): boolean {
  return role === "searchbox" || mentionsSearch(label);
}

function mentionsSearch(text: string): boolean {
  return /\b(search|query|keywords?|term|find|q|suche?n?)\b/i.test(text);
}

function needsValue(fields: readonly string[]): FastOutcome {
  const names = fields.map((field) => `"${field}"`).join(", ");
  return {
    status: "needs_value",
    message: `Pass the text for ${names} in values. Ask the user if you don't know it.`,
    fields,
  };
}

function describeControl({ role, label, notes }: FastControl): string {
  const around = notes.find((note) => note.startsWith("at "));
  return `${role} ${JSON.stringify(label)}${around ? ` ${around}` : ""}`;
}
