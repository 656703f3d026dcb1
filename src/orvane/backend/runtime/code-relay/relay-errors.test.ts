import { IdeRemoteError, type IdeRemoteFailureReason } from "@shared/code-remote/remote-error";
import { expect, test } from "vitest";
import { HttpError } from "../../router/responses";
import { sealedFileErrorReply } from "./relay-errors";

const remoteError = (reason: IdeRemoteFailureReason) => new IdeRemoteError(reason, reason);

test.each([
  { error: new Error("Broken"), reply: { offline: true, status: 502 } },
  { error: new HttpError("The desk is OFFLINE", 401), reply: { offline: true, status: 401 } },
  { error: new HttpError("", 504), reply: { offline: true, message: "The computer did not answer in time." } },
  { error: new HttpError("Gone", 404), reply: { offline: false, repair: true } },
  { error: new HttpError("No grant", 403), reply: { offline: false, repair: true } },
  { error: new HttpError("", 500), reply: { offline: false, message: "The computer could not answer." } },
  { error: new HttpError(" Not found ", 500), reply: { missing: true } },
  { error: new HttpError("ENOENT: /a", 500), reply: { missing: true } },
  { error: new HttpError("No such file or directory", 500), reply: { missing: true } },
  { error: remoteError("wrong-key"), reply: { repair: true, message: expect.stringContaining("new pairing code") } },
  { error: remoteError("malformed"), reply: { repair: false, message: expect.stringContaining("integrity check") } },
])("$error is explained to the phone", async ({ error, reply }) => {
  const response = sealedFileErrorReply(error);
  expect(response.status).toBe(200);
  expect(await response.json()).toMatchObject({ ok: false, ...reply });
});
