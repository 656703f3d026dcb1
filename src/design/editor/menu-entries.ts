import {
  ArrowDownToLine,
  ArrowUpToLine,
  ClipboardPaste,
  Code,
  Columns3,
  Copy,
  CopyPlus,
  Eye,
  EyeOff,
  FileOutput,
  Frame,
  Globe,
  ImagePlus,
  LayoutGrid,
  Lock,
  LockOpen,
  type LucideIcon,
  Maximize,
  PanelsTopLeft,
  ScanSearch,
  Sparkles,
  SquareDashedMousePointer,
  SquarePlus,
  Trash2,
  ZoomIn,
} from "lucide-react";
import { duplicateSelection, reorderSelection, wrapSelection } from "../actions/arrange-layers";
import { addArtboard, deleteBoardsLabel, tidyPage } from "../actions/boards";
import { copySelection, pasteClipboard, pasteOnCanvas } from "../actions/clipboard";
import { codeFormatLabel, copyAsCode, openCopyDialog } from "../actions/copy-code";
import { deleteSelection, type LayerFlag, toggleSelectionFlag } from "../actions/edit-layers";
import { moveBoardsToPage, pagesOf } from "../actions/pages";
import { selectLayers, selectMatching } from "../actions/selection";
import { fitPage, zoomToActualSize, zoomToSelection } from "../actions/viewport";
import { KEY_LABELS, MOD_LABEL } from "../chrome/keyboard";
import { rememberedCodeFormat } from "../export/panels/export-settings";
import { type DesignSelection, selectedBoardIds } from "../model/selection";
import { currentPage, type DesignSession, selectedLayers } from "../model/session";

interface MenuEntry {
  readonly label: string;
  readonly icon: LucideIcon;
  readonly shortcut?: string;
  readonly danger?: boolean;
  readonly run: (session: DesignSession) => void;
}

/** The entries of a menu in groups, which are divided by separators. */
export type MenuGroups = readonly (readonly MenuEntry[])[];

/**
 * Returns the entries of the context menu. They act on the selection, so the caller must select the target before it
 * opens the menu.
 */
export function menuGroups(session: DesignSession, target: DesignSelection | null): MenuGroups {
  if (!target) return canvasMenu(session);
  const layers = selectedLayers(session)?.layers;
  const groups = layers ? layerMenu((flag) => layers.every((layer) => layer[flag])) : boardMenu(session, target);
  if (!session.bridge.prompt) return groups;
  const canHoldImage = !layers || (layers.length === 1 && layers[0]?.type === "frame");
  return [canHoldImage ? [ASK, generateImageEntry(target)] : [ASK], ...groups];
}

/** Focuses the agent's prompt, to which the selection is added. */
const ASK: MenuEntry = {
  label: "Ask the agent about this",
  icon: Sparkles,
  run: ({ editor }) => editor.set({ askFocus: editor.get().askFocus + 1 }),
};
function generateImageEntry(imageTarget: DesignSelection): MenuEntry {
  return { label: "Generate an image…", icon: ImagePlus, run: ({ editor }) => editor.set({ imageTarget }) };
}
const IMPORT_WEBSITE: MenuEntry = {
  label: "Import a website…",
  icon: Globe,
  run: ({ editor }) => editor.set({ importOpen: true }),
};
const COPY: MenuEntry = { label: "Copy", icon: Copy, shortcut: `${MOD_LABEL}C`, run: copySelection };
const COPY_BOARD: MenuEntry = { label: "Copy whole artboard", icon: PanelsTopLeft, run: openCopyDialog };
const PASTE: MenuEntry = { label: "Paste", icon: ClipboardPaste, shortcut: `${MOD_LABEL}V`, run: pasteClipboard };
const TIDY: MenuEntry = { label: "Tidy up artboards", icon: LayoutGrid, shortcut: KEY_LABELS.tidy, run: tidyPage };
const ZOOM_TO: MenuEntry = { label: "Zoom to selection", icon: ScanSearch, shortcut: "⇧2", run: zoomToSelection };
const DELETE: MenuEntry = { label: "Delete", icon: Trash2, shortcut: "Del", danger: true, run: deleteSelection };

function canvasMenu({ bridge }: DesignSession): MenuGroups {
  return [
    [
      { ...PASTE, run: pasteOnCanvas },
      { label: "New artboard", icon: SquarePlus, run: addArtboard },
      ...(bridge.importWebsite ? [IMPORT_WEBSITE] : []),
      TIDY,
    ],
    [
      { label: "Fit everything", icon: Maximize, shortcut: "⇧1", run: fitPage },
      { label: "Zoom to 100%", icon: ZoomIn, shortcut: `${MOD_LABEL}0`, run: zoomToActualSize },
    ],
  ];
}

/** The entry that copies the selection as code, in the format that the user chose last. */
function copyCodeEntry(): MenuEntry {
  const format = rememberedCodeFormat.read();
  return {
    label: `Copy as ${codeFormatLabel(format)}`,
    icon: Code,
    run: (session) => void copyAsCode(session, format),
  };
}

function boardMenu(session: DesignSession, target: DesignSelection): MenuGroups {
  const moves = pagesOf(session)
    .filter((page) => page !== currentPage(session))
    .map(({ id, name }) => ({
      label: `Move to ${name}`,
      icon: FileOutput,
      run: () => moveBoardsToPage(session, selectedBoardIds(target), id),
    }));
  return [
    [copyCodeEntry(), COPY, PASTE],
    [TIDY, ...moves, ZOOM_TO, { ...DELETE, label: deleteBoardsLabel(selectedBoardIds(target).length) }],
  ];
}

function layerMenu(areAll: (flag: LayerFlag) => boolean): MenuGroups {
  const visibility = areAll("hidden") ? { label: "Show", icon: Eye } : { label: "Hide", icon: EyeOff };
  const lock = areAll("locked") ? { label: "Unlock", icon: LockOpen } : { label: "Lock", icon: Lock };
  return [
    [
      copyCodeEntry(),
      COPY_BOARD,
      COPY,
      PASTE,
      { label: "Duplicate", icon: CopyPlus, shortcut: `${MOD_LABEL}D`, run: duplicateSelection },
    ],
    [
      { label: "Wrap in flex", icon: Columns3, shortcut: "⇧A", run: wrapSelection },
      { label: "Bring forward", icon: ArrowUpToLine, shortcut: "]", run: (session) => reorderSelection(session, 1) },
      { label: "Send backward", icon: ArrowDownToLine, shortcut: "[", run: (session) => reorderSelection(session, -1) },
      { ...visibility, run: (session) => toggleSelectionFlag(session, "hidden") },
      { ...lock, run: (session) => toggleSelectionFlag(session, "locked") },
      {
        label: "Select matching layers",
        icon: SquareDashedMousePointer,
        shortcut: KEY_LABELS.selectMatching,
        run: selectMatching,
      },
      { label: "Select artboard", icon: Frame, shortcut: "Esc", run: (session) => selectLayers(session, []) },
    ],
    [ZOOM_TO, DELETE],
  ];
}
