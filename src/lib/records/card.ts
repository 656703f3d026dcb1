/** The question or permission request in an options message. */
export type MessageCard = QuestionCard | ApprovalCard;

interface CardText {
  readonly title: string;
  readonly subtitle: string;
  readonly options: readonly string[];
  /** The answer that the user gave; missing while the card is open. */
  readonly answered?: string;
  readonly answeredText?: string;
  readonly dismissed?: boolean;
}

export interface QuestionCard extends CardText {
  /**
   * The id of the agent's request, if the agent is waiting for the answer. Without it, the options are only suggested
   * messages.
   */
  readonly requestId?: string;
  readonly tool?: undefined;
  /** Several questions, shown instead of `options`. */
  readonly questionRequest?: { readonly questions: readonly AskedQuestion[] };
}

export interface AskedQuestion {
  readonly question: string;
  readonly header?: string;
  readonly multiSelect?: boolean;
  readonly options: readonly { readonly label: string; readonly description?: string }[];
}

/** A request for permission to use a tool. */
export interface ApprovalCard extends CardText {
  readonly requestId: string;
  readonly tool: string;
  readonly questionRequest?: undefined;
  /**
   * `allowKey` is what "Always allow" would allow from now on. `allowSession` tells whether it can be limited to the
   * current session.
   */
  readonly allowKey?: string;
  readonly allowSession?: boolean;
  /**
   * Why the request was not approved automatically: `held` is the English text, `heldCode` the message key of its
   * translation.
   */
  readonly held?: string;
  readonly heldCode?: string;

  readonly skillRequest?: SkillRequest;
  readonly routineRequest?: RoutineRequest;
  readonly profileRequest?: ProfileRequest;
  readonly teamSetupRequest?: { readonly deletion: boolean };
}

export interface SkillRequest {
  readonly action: "create" | "update";
  readonly name: string;
  readonly source: string;
  readonly preview: string;
  /** The hash of `preview`, which ensures that exactly the reviewed text is saved. */
  readonly sha256: string;
}

export interface RoutineRequest {
  readonly operation: { readonly action: "create" | "update" | "pause" | "resume" | "run_now" | "delete" };
}

interface ProfileRequest {
  readonly botId: string;
  readonly targetBotId: string;
  readonly targetName: string;
}
