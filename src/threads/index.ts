export { LinkedMentionText } from "./LinkedMentionText";
export { MentionText } from "./MentionText";
export { ThreadDirectoryContext, ThreadDirectoryProvider } from "./ThreadDirectoryProvider";
export { ThreadLinkButton } from "./ThreadLinkButton";
