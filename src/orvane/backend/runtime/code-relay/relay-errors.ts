import { IdeRemoteError } from "@shared/code-remote/remote-error";
import { reasonOf } from "@shared/errors/reason";
import { UNREACHABLE } from "@/lib/session/hosted-sign-in";
import { HttpError, jsonResponse } from "../../router/responses";

/** A user-facing reason why the phone cannot read data from the paired computer. */
export interface RelayFailure {
  readonly ok: false;
  readonly offline: boolean;
  readonly status: number;
  readonly message: string;
  /** Set if the problem can only be solved by pairing again. */
  readonly repair?: true;
}

/** Converts an error from the paired computer to a user-facing reason. */
export function relayFailureOf(error: unknown): RelayFailure {
  const status = error instanceof HttpError ? error.status : 502;
  const reason = reasonOf(error);
  const failure = (message: string, offline = false): RelayFailure => ({ ok: false, offline, status, message });
  if (reason === UNREACHABLE) return failure(UNREACHABLE); // the phone's own connection is lost, not the computer's
  if (status === 502 || /not connected|offline/i.test(reason)) {
    return failure("The computer is offline, or Orvane Code is closed.", true);
  }
  switch (status) {
    case 504:
      return failure("The computer did not answer in time.", true);
    case 404:
      return { ...failure("This computer is not on your Orvane account any more. Pair again."), repair: true };
    case 403: {
      const advice = "Turn phone access off and on in Orvane Code, then pair again.";
      return { ...failure(`Orvane Code's phone access permission is missing. ${advice}`), repair: true };
    }
    case 429:
      return failure("Too many requests to the computer; trying again shortly.");
    case 401:
      return failure("Your Orvane session ended. Sign in again.");
    default:
      return failure(reason || "The computer could not answer.");
  }
}

/** The response for an encrypted file of the paired computer that could not be read or decrypted. */
export function sealedFileErrorReply(error: unknown): Response {
  if (error instanceof IdeRemoteError) {
    const repair = error.reason === "wrong-key";
    const message = repair
      ? "Orvane Code has a new pairing code. Scan it again from Settings → Phone access."
      : "A file from the computer failed its integrity check and was ignored.";
    return jsonResponse({ ok: false, offline: false, repair, message });
  }
  if (isMissingFileError(error)) {
    return jsonResponse({ ok: false, offline: false, missing: true, message: "Nothing from Orvane Code yet." });
  }
  return jsonResponse(relayFailureOf(error));
}

/** Whether the computer responded that the file does not exist. */
export function isMissingFileError(error: unknown): boolean {
  if (!(error instanceof HttpError) || error.status !== 500) return false;
  return /^not found$/i.test(error.message.trim()) || /ENOENT|no such file/i.test(error.message);
}
