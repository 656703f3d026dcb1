export { NewBotDialogHost } from "./new-bot-dialog-host";
