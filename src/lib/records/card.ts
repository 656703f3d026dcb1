/** What an options row asks the person. */
export type MessageCard = QuestionCard | ApprovalCard;

interface CardText {
  readonly title: string;
  readonly subtitle: string;
  readonly options: readonly string[];
  /** The answer that was given. */
  readonly answered?: string;
  readonly answeredText?: string;
  readonly dismissed?: boolean;
}

export interface QuestionCard extends CardText {
  /** The agent waits for the answer. Without it, the card only offers words to send. */
  readonly requestId?: string;
  readonly tool?: undefined;
  /** Several questions at once, instead of the options. */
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
  /** What "always" would allow from now on, and whether it could hold for the session alone. */
  readonly allowKey?: string;
  readonly allowSession?: boolean;
  /** Why an automatic approval stopped to ask: in words, and as a key of the catalogue. */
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
  /** Of the previewed text, so that exactly what was read is what gets saved. */
  readonly sha256: string;
}

export interface RoutineRequest {
  readonly operation: { readonly action: "create" | "update" | "pause" | "resume" | "run_now" | "delete" };
}

export interface ProfileRequest {
  readonly botId: string;
  readonly targetBotId: string;
  readonly targetName: string;
}
