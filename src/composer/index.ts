export { Composer, type ComposerProps } from "./composer";
export { ReplyToBar, type ReplyToBarProps } from "./reply/reply-to-bar";
