export { MessageAttachments } from "./attachments/message-attachments";
export { MessageMarkdown } from "./message-markdown";
export { itemValue } from "./source/item-numbers";
export { markdownUrlTransform } from "./source/markdown-url";
export { parseMarkdownText } from "./source/parse-markdown-text";
export { useTypewriterReveal } from "./streaming/use-typewriter-reveal";
