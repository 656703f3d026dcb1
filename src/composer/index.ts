export { Composer } from "./composer";
export { ReplyToBar } from "./reply/reply-to-bar";
