import type { MenuItem } from "../host/menu-bar/menu";

interface Click {
  readonly isEditable: boolean;
  /** Whether the clipboard contains text that can be pasted into the field. */
  readonly canPaste: boolean;
}

interface Clipboard {
  formats(): readonly string[];
  hasImage(): boolean;
}

const FILE_FORMATS = ["public.file-url", "NSFilenamesPboardType", "text/uri-list"];

/**
 * Returns the Paste item of a context menu. The item is also enabled for copied files and images, which the page adds
 * as attachments. Checks only the formats on the clipboard, not the content.
 */
export function pasteMenuItem(
  { isEditable, canPaste }: Click,
  clipboard: Clipboard,
  page: { readonly paste: () => void },
): MenuItem {
  const isEnabled = isEditable && (canPaste || holdsAttachment(clipboard));
  return { label: "Paste", isEnabled, click: () => page.paste() };
}

function holdsAttachment(clipboard: Clipboard): boolean {
  try {
    return clipboard.formats().some((format) => FILE_FORMATS.includes(format)) || clipboard.hasImage();
  } catch {
    return false; // The clipboard cannot be read.
  }
}
