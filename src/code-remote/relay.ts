import type { IdeCommandRequest, IdeUploadRef } from "@shared/code-remote/commands";
import type { IdeAgentDetail, IdeAgentSummary, IdeCommandResult, IdeRemoteState } from "@shared/code-remote/records";
import { reasonOf } from "@shared/errors/reason";
import { fetchLocalApi } from "@/lib/local-api/local-api";

/** The requests to the `/api/ide/` routes, which reach Orvane Code on the paired computer. */

export type IdePairingStatus = { readonly paired: false } | { readonly paired: true; readonly name: string };

/** The computer, or one of its files, could not be read. */
export interface IdeRemoteFailure {
  readonly ok: false;
  readonly offline: boolean;
  /** Whether the phone must be paired again before requests can succeed. */
  readonly repair?: boolean;
  /** Whether the file does not exist yet. */
  readonly missing?: boolean;
  /** User-facing. */
  readonly message: string;
}

/** A file from the computer, joined from its chunks. */
export interface IdeMediaFile {
  readonly ok: true;
  readonly mime: string;
  readonly name: string;
  /** The file's data as base64. */
  readonly data: string;
}

export interface IdeAgentResponse {
  readonly ok: true;
  readonly detail: IdeAgentDetail;
  /** Missing if it is not known when the computer last wrote its state. */
  readonly heartbeatAgeMs?: number | null;
}

export const fetchIdePairing = () => fetchLocalApi<IdePairingStatus>("/api/ide/pairing");

export const pairWithIde = (link: string) =>
  fetchLocalApi<IdePairingStatus>("/api/ide/pairing", { method: "POST", json: { link } });

export const unpairFromIde = () => fetchLocalApi<IdePairingStatus>("/api/ide/pairing", { method: "DELETE" });

export const readIdeState = () =>
  fetchFromComputer<{ readonly ok: true; readonly state: IdeRemoteState }>("/api/ide/state");

export const readIdeAgent = ({ id, file }: IdeAgentSummary) =>
  fetchFromComputer<IdeAgentResponse>(`/api/ide/agent?${new URLSearchParams({ id, file })}`);

export const readIdeMedia = (mediaId: string) => fetchFromComputer<IdeMediaFile>(`/api/ide/media/${mediaId}`);

/** Sends a command to the computer. Resolves with the command's id. */
export async function postIdeCommand(command: IdeCommandRequest, attemptId?: string): Promise<string> {
  const request = { method: "POST", json: command, attemptId };
  const { id } = await fetchLocalApi<{ id: string }>("/api/ide/command", request);
  return id;
}

/** Reads a command's result. Resolves with undefined if the computer has not responded yet. */
export async function readIdeResult(commandId: string): Promise<IdeCommandResult | undefined> {
  const response = await fetchLocalApi<{ done: boolean; result?: IdeCommandResult }>(`/api/ide/result/${commandId}`);
  return response.done ? response.result : undefined;
}

export const uploadToIde = (photo: { readonly data: string; readonly mime: string }) =>
  fetchLocalApi<IdeUploadRef>("/api/ide/upload", { method: "POST", json: photo });

/** Sends a GET request. Never rejects: a failure is returned as an `IdeRemoteFailure`. */
async function fetchFromComputer<Result>(path: string): Promise<Result | IdeRemoteFailure> {
  try {
    return await fetchLocalApi<Result | IdeRemoteFailure>(path);
  } catch (failure) {
    return { ok: false, offline: false, message: reasonOf(failure) };
  }
}
