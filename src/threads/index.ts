export { LinkedMentionText } from "./LinkedMentionText";
export { MentionText } from "./MentionText";
export { type MessagePlace, openThreadAtMessage } from "./open-thread-at-message";
export { ThreadDirectoryContext, ThreadDirectoryProvider } from "./ThreadDirectoryProvider";
export { ThreadLinkButton } from "./ThreadLinkButton";
