export { useRoomMessageNotifications } from "./client/notifications";
export { useCloudRoomsPolling } from "./client/polling";
export {
  isRoomPinned,
  roomNotifyMode,
  setRoomNotifyMode,
  splitPinnedRooms,
  toggleRoomPin,
  updateRoomPrefs,
  useRoomPrefs,
} from "./client/preferences";
export { cloudRoomPath, fetchCloudRoomsApi } from "./client/request";
export { formatBadgeCount, sortRoomsByName, totalRoomUnread } from "./client/room-lists";
export { cloudRooms, type RoomsDialogRequest, useCloudRoomsStore } from "./client/store";
export { parseRoomPrompt } from "./prompt-card/parse-room-prompt";
export { RoomPromptCard } from "./prompt-card/room-prompt-card";
