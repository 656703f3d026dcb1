export { BotChatView } from "./bot-chat-view";
export { EffortChips } from "./models/effort-chips";
export { ModelPicker } from "./models/model-picker";
export { StoreBanners } from "./store-banners";
export { ServicePreview } from "./tools/preview/service-preview";
export { VerificationPanel } from "./tools/run/verification-panel";
export { ToolActivityRow } from "./tools/tool-activity-row";
