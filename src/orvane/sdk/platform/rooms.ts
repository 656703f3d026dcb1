import { sdkRest } from "../rest/rest";

export interface RoomListOptions {
  readonly name?: string | undefined;
  readonly archived?: boolean | undefined;
  readonly mine?: boolean | undefined;
}

export interface RoomMessagesOptions {
  readonly after?: number | undefined;
  readonly before?: number | undefined;
  readonly limit?: number | undefined;
  /** Returns only top-level messages, without replies. */
  readonly top?: boolean | undefined;
  /** Returns only the message with this number and its replies. */
  readonly thread?: number | undefined;
}

/** Lists the rooms of all projects in which the user is a member. */
export function listMyRooms(): Promise<unknown> {
  return sdkRest.get("/me/rooms");
}

/** The operations on one project's rooms. */
export function projectRooms(project: string) {
  const path = `/projects/${project}/rooms`;
  const sessionPath = (room: string, session: string) => `${path}/${room}/members/sessions/${session}`;
  const personPath = (room: string, person: string) => `${path}/${room}/members/people/${person}`;
  return {
    list: ({ name, archived, mine }: RoomListOptions = {}) =>
      sdkRest.get(path, { query: { name, archived: archived || undefined, mine: mine || undefined } }),
    create: (room: object) => sdkRest.post(path, room),
    get: (room: string) => sdkRest.get(`${path}/${room}`),
    update: (room: string, changes: object) => sdkRest.patch(`${path}/${room}`, changes),
    delete: (room: string) => sdkRest.delete(`${path}/${room}`),
    stop: (room: string) => sdkRest.post(`${path}/${room}/stop`, {}),
    messages: (room: string, { after, before, limit, top, thread }: RoomMessagesOptions = {}) =>
      sdkRest.get(`${path}/${room}/messages`, { query: { after, before, limit, top: top || undefined, thread } }),
    post: (room: string, message: object) => sdkRest.post(`${path}/${room}/messages`, message),
    /** Marks messages up to `seq` as read; without a number, all messages. */
    markRead: (room: string, seq?: number) => sdkRest.post(`${path}/${room}/read`, { seq }),
    addSession: (room: string, session: string, options: object = {}) =>
      sdkRest.put(sessionPath(room, session), options),
    renameSession: (room: string, session: string, displayName: string | null) =>
      sdkRest.patch(sessionPath(room, session), { display_name: displayName }),
    removeSession: (room: string, session: string) => sdkRest.delete(sessionPath(room, session)),
    addPerson: (room: string, person: string, options: object = {}) => sdkRest.put(personPath(room, person), options),
    removePerson: (room: string, person: string) => sdkRest.delete(personPath(room, person)),
    /** Lists the people who may join a room. */
    people: (query?: string) => sdkRest.get(`${path}/people`, { query: { q: query } }),
  };
}
