import { expect, test } from "vitest";
import { pairingErrorText } from "./error-text";

const REFERENCE = "Reference: 1b4e28ba-2fa1-41d2-883f-0016d3cca427.";
const channelError = (channel: string, message: string) => `Error invoking remote method ${channel}: Error: ${message}`;
const NOT_ALLOWED = "The secure connection request was not allowed.";

test.each([
  [channelError("'a:b'", "That code expired."), "That code expired."],
  [channelError('"a:b"', `That code expired. ${REFERENCE}`), `That code expired. ${REFERENCE}`],
  ["Too many attempts were made. Wait an hour.", "Too many attempts were made. Wait an hour."],
  [channelError("'a:b'", `connect ECONNREFUSED ${REFERENCE}`), `Failed. ${REFERENCE}`],
  ["No handler registered for 'a:b'", "Failed."],
  ["Enter a valid email address. Or not.", "Failed."],
  ["that code expired.", "Failed."],
  [channelError("'companion-account:request-code'", NOT_ALLOWED), "Failed."],
  [channelError("'companion-account:verify-code'", NOT_ALLOWED), NOT_ALLOWED],
])("%s", (message, shown) => {
  expect(pairingErrorText(new Error(message), "Failed.")).toBe(shown);
});
