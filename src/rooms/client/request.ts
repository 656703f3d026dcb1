import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";

/** Why rooms cannot be used, or "error" for any other failure. */
export type RoomProblem =
  /** Rooms is turned off for the bot. */
  | "disabled"
  /** The platform reports that rooms are not available. */
  | "unavailable"
  | "billing"
  /** The platform does not know the request for the list of rooms. */
  | "not-offered"
  | "not-found"
  | "forbidden"
  | "error";

type Scope = "room" | "list";

export type RoomsResponse = Readonly<Record<string, unknown>>;

/** A refused request to the rooms API. The message is user-facing. */
export class RoomsRequestError extends Error {
  override readonly name = "RoomsRequestError";
  readonly status: number;
  readonly code: string | undefined;
  /** The JSON response. An empty object if there was none. */
  readonly body: RoomsResponse;

  constructor(message: string, status: number, body: RoomsResponse) {
    super(message);
    this.status = status;
    this.code = typeof body.code === "string" ? body.code : undefined;
    this.body = body;
  }

  problemKind(scope: Scope = "room"): RoomProblem {
    return roomProblemKind(this.status, this.code, scope);
  }
}

interface RoomsRequest {
  readonly method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  readonly body?: object;
  /** Identifies an operation across retries. See `LocalRequest.attemptId`. */
  readonly attemptId?: string;
}

/** Calls the rooms API. `path` is relative to `/api/cloud-rooms`. Throws a `RoomsRequestError` for an error status. */
export async function fetchCloudRoomsApi(
  path: string,
  { method = "GET", body, attemptId }: RoomsRequest = {},
): Promise<RoomsResponse> {
  const response = await fetch(`/api/cloud-rooms${path}`, {
    method,
    headers: { "content-type": "application/json", ...(attemptId && { [ATTEMPT_HEADER]: attemptId }) },
    ...(body && { body: JSON.stringify(body) }),
  });
  const json: unknown = await response.json().catch(ignored("the status says what happened"));
  const content = isRecord(json) ? json : {};
  if (response.ok) return content;
  const { error } = content;
  const message = typeof error === "string" ? error : `${response.status} ${response.statusText}`;
  throw new RoomsRequestError(message, response.status, content);
}

/** The path of a room for `fetchCloudRoomsApi`. */
export function cloudRoomPath(room: { readonly projectId: string; readonly roomId: string }): string {
  return `/${encodeURIComponent(room.projectId)}/${encodeURIComponent(room.roomId)}`;
}

function roomProblemKind(status: number, code: string | undefined, scope: Scope): RoomProblem {
  if (code === "feature_disabled") return "disabled";
  if (code === "rooms_unavailable") return "unavailable";
  if (status === 402) return "billing";
  if (status === 404) return scope === "list" ? "not-offered" : "not-found";
  return status === 403 ? "forbidden" : "error";
}

/** The problem behind a failed request for one room; undefined without an error. */
export function roomErrorProblem(error: unknown): RoomProblem | undefined {
  if (!error) return undefined;
  return error instanceof RoomsRequestError ? error.problemKind() : "error";
}
