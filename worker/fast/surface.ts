/** A control that a fast job can use. */
export interface FastControl {
  readonly ref: string;
  readonly role: string;
  readonly label: string;
  /** The field's content; empty for password fields. */
  readonly value: string;
  readonly notes: readonly string[];
  /** Whether the control appeared since the previous view. */
  readonly isNew: boolean;
  readonly isRequired: boolean;
  readonly isPassword: boolean;
  /** The label of the submit button of the control's form, or "". */
  readonly submits: string;
}

/** The visible content of a page or window. */
export interface View {
  /** The page's URL or the window's title. */
  readonly place: string;
  readonly title: string;
  readonly text: string;
  /** The text of embedded pages. It is not in `text`, because many pages embed a check for humans without using it. */
  readonly embeddedText?: string;
  readonly controls: readonly FastControl[];
  /** Whether the last step has started a download, which need not change the page. */
  readonly hasDownloaded?: boolean;
}

export interface Step {
  readonly action: "click" | "fill" | "select" | "check" | "press";
  readonly control: FastControl;
  /** The text to enter, the option to select, or the key to press. */
  readonly text?: string;
}

/** The target of a fast job: a web page or a window of an app. */
export interface Surface {
  observe(signal: AbortSignal): Promise<View>;
  /** Performs a step on a control of the latest view. */
  perform(step: Step, signal: AbortSignal): Promise<void>;
  /** Describes the page or window to the agent when the job has ended. */
  describe(): Readonly<Record<string, unknown>>;
}
