export { BotChatView } from "./BotChatView";
export { StoreBanners } from "./StoreBanners";
export { VerificationPanel } from "./tools/run/VerificationPanel";
export { ToolActivityRow } from "./tools/ToolActivityRow";
