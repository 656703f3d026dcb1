export { BotChatView } from "./BotChatView";
export { StoreBanners } from "./StoreBanners";
