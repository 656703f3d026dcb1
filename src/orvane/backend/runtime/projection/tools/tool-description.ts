import type { SummaryWording } from "@/lib/records/tool-call";
import type { LocalServer } from "./local-server";

/** How a tool call is displayed to the user. */
export interface ToolDescription {
  readonly label: string;
  readonly summary?: string | undefined;
  /**
   * A translatable summary, for a summary that is a phrase instead of data such as a path. It is shown if the runtime
   * reports no title.
   */
  readonly wording?: SummaryWording | undefined;
  /** Whether `summary` takes precedence over the title that the runtime reports. */
  readonly ownSummary?: boolean;
  /** The input to display. Defaults to the whole input as JSON. */
  readonly input?: string | undefined;
  /** A server mentioned by the call, offered as a preview. */
  readonly local?: LocalServer | undefined;
  /** The URL of a screenshot of the user's screen. */
  readonly screen?: string;
}
