export { AttachmentsBlock, type AttachmentsBlockProps } from "./AttachmentsBlock";
export { DownloadIcon } from "./files/DownloadIcon";
export { type MessageFile, SavedFileChip, type SavedFileChipProps } from "./files/SavedFileChip";
export { useMessageFileDownload } from "./files/use-message-file-download";
export { NotePopover, type NotePopoverProps } from "./notes/NotePopover";
export { BotScreenImage } from "./pictures/BotScreenImage";
export { ImageViewer, type ImageViewerProps } from "./pictures/ImageViewer";
export type { ImageRef } from "./pictures/image-ref";
export { MessageImage, type MessageImageProps } from "./pictures/MessageImage";
