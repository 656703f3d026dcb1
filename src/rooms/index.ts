export { GroupChatView } from "./room-view";
