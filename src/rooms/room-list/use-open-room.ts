import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { phoneNav } from "@/lib/phone/phone-nav";
import { useDispatch } from "@/store";

/** Returns the function that shows a room in the main pane. */
export function useOpenCloudRoom() {
  const dispatch = useDispatch();
  return ({ project_id: projectId, room_id: roomId }: Pick<RoomSummary, "project_id" | "room_id">) => {
    dispatch({ type: "openCloudRoom", target: { projectId, roomId, thread: null } });
    phoneNav.openChat();
  };
}
