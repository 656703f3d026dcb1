export { MessageAttachments, type MessageAttachmentsProps } from "./attachments/message-attachments";
export { MessageMarkdown, type MessageMarkdownProps } from "./message-markdown";
export { useTypewriterReveal } from "./streaming/use-typewriter-reveal";
