import { IdeRemoteError, type IdeRemoteFailureReason } from "@shared/code-remote/remote-error";
import { expect, test } from "vitest";
import { UNREACHABLE } from "@/lib/session/hosted-sign-in";
import { HttpError } from "../../router/responses";
import { sealedFileErrorReply } from "./relay-errors";

const remoteError = (reason: IdeRemoteFailureReason) => new IdeRemoteError(reason, reason);

test.each([
  { error: new Error("Broken"), response: { offline: true, status: 502 } },
  { error: new HttpError("The desk is OFFLINE", 401), response: { offline: true, status: 401 } },
  { error: new HttpError(UNREACHABLE, 502), response: { offline: false, message: UNREACHABLE } },
  { error: new HttpError("", 504), response: { offline: true, message: "The computer did not answer in time." } },
  { error: new HttpError("Gone", 404), response: { offline: false, repair: true } },
  { error: new HttpError("No grant", 403), response: { offline: false, repair: true } },
  { error: new HttpError("", 500), response: { offline: false, message: "The computer could not answer." } },
  { error: new HttpError(" Not found ", 500), response: { missing: true } },
  { error: new HttpError("ENOENT: /a", 500), response: { missing: true } },
  { error: new HttpError("No such file or directory", 500), response: { missing: true } },
  { error: remoteError("wrong-key"), response: { repair: true, message: expect.stringContaining("new pairing code") } },
  { error: remoteError("malformed"), response: { repair: false, message: expect.stringContaining("integrity check") } },
])("$error is explained to the phone", async ({ error, response: expected }) => {
  const response = sealedFileErrorReply(error);
  expect(response.status).toBe(200);
  expect(await response.json()).toMatchObject({ ok: false, ...expected });
});
