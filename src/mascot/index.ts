export { BotAvatar } from "./bot-avatar";
