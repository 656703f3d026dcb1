export { BotSettingsHost } from "./panel/bot-settings-host";
