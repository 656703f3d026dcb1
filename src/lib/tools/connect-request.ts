import type { ToolCall } from "@/lib/records/tool-call";
import { connectorDisplayName } from "./connector-name";

/** An app that a bot needs, and the URL where the user signs in to it. */
export interface ConnectRequest {
  readonly slug: string;
  readonly app: string;
  readonly url: string;
}

const CONNECT_COMMAND = /\b(?:zendrel|orvane)\s+connectors\s+connect\s+(?:\\?["'])?([a-z0-9][\w.-]*)/i;
/** Matches an https URL, or an http URL on the loopback interface, where the local platform serves its pages. */
const SECURE_ADDRESS = /(?:https:\/\/|http:\/\/(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?\/)[^\s"'`<>)\]]+/gi;
const SIGN_IN_ADDRESS = /connect|oauth|authori[sz]e|token=/i;

/**
 * Extracts the request from a `connectors connect` call. A call that is still running counts; a failed one does not.
 */
export function connectRequestOf(call: ToolCall | undefined): ConnectRequest | undefined {
  if (!call || call.ok === false) return undefined;
  const slug = CONNECT_COMMAND.exec(`${call.input ?? ""}\n${call.summary ?? ""}`)?.[1];
  if (!slug) return undefined;
  const addresses = call.output?.match(SECURE_ADDRESS) ?? [];
  const address = addresses.find((candidate) => SIGN_IN_ADDRESS.test(candidate)) ?? addresses[0];
  if (!address) return undefined;
  return { slug, app: connectorDisplayName(slug), url: address.replace(/(?<![.,;:])[.,;:]+$/, "") };
}
