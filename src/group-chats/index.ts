export { GroupChatView } from "./group-chat-view";
