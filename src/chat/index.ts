export { BotChatView } from "./bot-chat-view";
export { StoreBanners } from "./store-banners";
export { VerificationPanel } from "./tools/run/verification-panel";
export { ToolActivityRow } from "./tools/tool-activity-row";
