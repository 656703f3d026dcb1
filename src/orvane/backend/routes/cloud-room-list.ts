import { ignored } from "@shared/errors/ignored";
import { roomSummarySchema } from "@shared/rooms/cloud-rooms";
import { z } from "zod";
import { roomsOfferedFor } from "@/lib/rooms/cloud-rooms-switch";
import { listMyRooms } from "@/orvane/sdk/platform/rooms";
import { configurePlatformSdk } from "../platform/platform-sdk";
import { preloadLaterRoutes, registerGet } from "../router/router";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { listBots } from "../runtime/bots/registry";
import { followSpeakers } from "../runtime/rooms/room-turn";
import { respondWith } from "../runtime/rooms/rooms-response";

export const roomList = z.object({ rooms: z.array(roomSummarySchema).catch([]) });

/** Route that lists the cloud rooms in which the user is a member. */
export function registerCloudRoomListRoute(): void {
  registerGet("/api/cloud-rooms", () =>
    respondWith(async () => {
      configurePlatformSdk();
      const { rooms } = roomList.parse(await listMyRooms());
      if (rooms.length > 0) preloadLaterRoutes(); // the first screen may be one of the rooms
      const loading = ensureBotsLoaded();
      await (rooms.length > 0 ? loading.catch(ignored("a user with rooms sees them even without the bots")) : loading);
      void followSpeakers(rooms);
      const projectFlags = listBots().map(({ project }) => project.experimental?.agent_rooms);
      return { rooms, enabled: roomsOfferedFor({ roomCount: rooms.length, projectFlags }) };
    }),
  );
}
