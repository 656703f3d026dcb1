export { useRoomMessageNotifications } from "./client/notifications";
export { useCloudRoomsPolling } from "./client/polling";
export { cloudRooms, useCloudRoomsStore } from "./client/store";
export { parseRoomPrompt } from "./prompt-card/parse-room-prompt";
export { CloudRoomScreen, CloudRoomsDialogHost, RoomPromptCard, RoomsList } from "./screens";
