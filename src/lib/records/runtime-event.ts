import type { ReportedVariants } from "./engine-instance";

/** A progress event of a turn. `turnId` is the runtime's message id, and `itemId` identifies a part of that message. */
export type RuntimeEvent = RuntimeEventHead &
  (
    | { readonly type: "turn.started"; readonly turnId?: string }
    | ToolStarted
    | {
        readonly type: "item.started";
        readonly itemType: "reasoning";
        readonly turnId: string;
        readonly itemId: string;
      }
    | ToolCompleted
    | ContentDelta
    | { readonly type: "turn.completed"; readonly ok: boolean; readonly turnId?: string }
    | { readonly type: "runtime.error"; readonly message: string }
    | ModelVariantsReported
  );

export interface RuntimeEventHead {
  /** The event's id, unique within the page. */
  readonly eventId: string;
  readonly provider: string;
  readonly providerInstanceId: string;
  readonly threadId: string;
  /** When the event occurred, as an ISO 8601 time. */
  readonly createdAt: string;
}

interface ToolStarted {
  readonly type: "item.started";
  readonly itemType: "tool";
  /** The tool's name. */
  readonly title: string;
  readonly summary?: string;
  readonly input?: string;
  readonly turnId: string;
  readonly itemId: string;
}

interface ToolCompleted {
  readonly type: "item.completed";
  readonly itemType: "tool";
  readonly ok: boolean;
  /** The error text of a failed tool call. */
  readonly output?: string;
  readonly turnId: string;
  readonly itemId: string;
}

interface ContentDelta {
  readonly type: "content.delta";
  readonly streamKind: "assistant_text" | "reasoning_text";
  readonly delta: string;
  readonly turnId: string;
  readonly itemId: string;
}

/** Reports the variants of the current model. Only engines that have such variants send it. */
interface ModelVariantsReported {
  readonly type: "session.model-variants";
  readonly model: string;
  readonly variants: ReportedVariants;
  readonly turnId?: string;
}
