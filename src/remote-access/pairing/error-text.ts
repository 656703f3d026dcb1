import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { translate } from "@/lib/language/translate";

/** The companion's error messages that help the user. All others are technical and are not shown. */
export const KNOWN_PAIRING_MESSAGES = [
  "Enter a valid email address.",
  "The secure connection request was not accepted.",
  "The secure connection request was not allowed.",
  "The secure connection request could not be completed.",
  "That code is not valid.",
  "That code expired.",
  "The secure connection is still being prepared.",
  "The secure connection is still being removed.",
  "The secure connection service could not finish setup.",
  "The secure connection service had a problem.",
  "The secure connection service returned an unexpected response.",
  "Your sign-in expired.",
  "Orvane Zoravar could not reach its secure connection service.",
  "Too many attempts were made.",
  "This computer was reconnected too often.",
  "This account has reached its computer limit.",
  "This computer is already connected.",
  "Secure access is not available right now.",
] as const;

/** This message must match completely. The others may be followed by more text. */
const WHOLE_MESSAGE = "Enter a valid email address.";

const NOT_ALLOWED = "The secure connection request was not allowed.";

const REFERENCE = /\bReference:\s*([\da-f]{8}-[\da-f]{4}-[1-8][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12})\.?/i;

/** The text to show for a failed call. It keeps the reference by which support finds the failure. */
export function pairingErrorText(error: unknown, fallback: string): string {
  const raw = error instanceof Error ? error.message : "";
  const text = bridgeErrorText(raw);
  const reference = REFERENCE.exec(text)?.[1];
  const message = text.replace(REFERENCE, "").trim();
  const shown = isForUser(message, raw) ? message : fallback;
  return reference ? translate("phone.error.reference", { message: shown, reference }) : shown;
}

function isForUser(message: string, raw: string): boolean {
  // The fallback for this call is more specific: it says that no code was sent.
  if (message.startsWith(NOT_ALLOWED) && /['"]companion-account:request-code['"]/i.test(raw)) return false;
  return KNOWN_PAIRING_MESSAGES.some((known) =>
    known === WHOLE_MESSAGE ? message === known : message.startsWith(known),
  );
}
