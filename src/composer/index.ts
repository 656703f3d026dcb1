export { Composer, type ComposerProps } from "./Composer";
export { ReplyToBar, type ReplyToBarProps } from "./reply/ReplyToBar";
