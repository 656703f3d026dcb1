import { projectRooms } from "@/orvane/sdk/platform/rooms";
import { configurePlatformSdk } from "../../platform/platform-sdk";

export function roomsApiOf(projectId: string) {
  configurePlatformSdk();
  return projectRooms(projectId);
}
