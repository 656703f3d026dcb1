/** A control that a fast job can use. */
export interface FastControl {
  readonly ref: string;
  readonly role: string;
  readonly label: string;
  /** Empty for password fields. */
  readonly value: string;
  readonly notes: readonly string[];
  /** Whether it appeared since the previous look. */
  readonly isNew: boolean;
  readonly isRequired: boolean;
  readonly isPassword: boolean;
  /** The label of the button that submits its form, or "". */
  readonly submits: string;
}

/** What a page or window shows. */
export interface View {
  /** The page's address or the window's title. */
  readonly place: string;
  readonly title: string;
  readonly text: string;
  readonly controls: readonly FastControl[];
}

export interface Step {
  readonly action: "click" | "fill" | "select" | "check" | "press";
  readonly control: FastControl;
  /** What to enter or select, or the key to press. */
  readonly text?: string;
}

/** Where a fast job works: a web page or the window of an app. */
export interface Surface {
  look(signal: AbortSignal): Promise<View>;
  /** Performs a step on a control of the latest view. */
  perform(step: Step, signal: AbortSignal): Promise<void>;
  /** Describes the place where the job has ended, for the agent. */
  describe(): Readonly<Record<string, unknown>>;
}
