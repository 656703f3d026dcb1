import type { LocalServer } from "./local-server";

/** How a call is told to a person. */
export interface ToolDescription {
  readonly label: string;
  readonly summary?: string | undefined;
  /** The summary says more than the runtime's own title. */
  readonly ownSummary?: boolean;
  /** The input to show; without one, the whole input is shown as JSON. */
  readonly input?: string | undefined;
  /** A server that the call names. */
  readonly local?: LocalServer | undefined;
  /** The address of a picture of the person's screen. */
  readonly screen?: string;
}
