export { MessageAttachments, type MessageAttachmentsProps } from "./attachments/MessageAttachments";
export { MessageMarkdown, type MessageMarkdownProps } from "./MessageMarkdown";
export { useTypewriterReveal } from "./streaming/use-typewriter-reveal";
