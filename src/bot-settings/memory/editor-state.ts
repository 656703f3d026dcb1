import { z } from "zod";
import { conflictShape, type MemoryConflict } from "./memory-files";

// Invariant: typed text is dropped only by a save of that text or by the user's explicit choice. Whatever else replaces
// the open file moves its unsaved text to `drafts`.

const textShape = z.object({ path: z.string(), text: z.string() });
const draftShape = textShape.extend({ hash: z.string().optional() });

export const editorShape = z.object({
  /** `hash` identifies the version that the text was loaded from or last saved as. */
  file: textShape.extend({ hash: z.string(), dirty: z.boolean() }).optional(),
  conflict: conflictShape.optional(),
  drafts: z.array(draftShape).readonly(),
});

export type EditorState = Readonly<z.infer<typeof editorShape>>;
export type OpenFile = Readonly<NonNullable<EditorState["file"]>>;
type MemoryText = Readonly<z.infer<typeof textShape>>;
type Draft = Readonly<z.infer<typeof draftShape>>;

/** Matches no version of a file, so that saving reports a conflict first. */
const UNKNOWN_HASH = "unknown";

export type EditorEvent =
  /** "refreshed" is a load that the user did not ask for. */
  | { readonly type: "opened" | "refreshed"; readonly file: OpenFile }
  /** Shows the stored file in place of the discarded `text`, unless the user has typed since then. */
  | { readonly type: "discarded"; readonly file: OpenFile; readonly text: string }
  | { readonly type: "typed"; readonly text: string }
  | { readonly type: "saved"; readonly sent: MemoryText; readonly hash: string }
  | { readonly type: "conflicted"; readonly path: string; readonly conflict: MemoryConflict }
  | { readonly type: "reloaded" }
  | { readonly type: "deleted"; readonly path: string }
  /** "draftOpened" continues a draft in the editor. */
  | { readonly type: "draftOpened" | "draftDismissed"; readonly draft: Draft };

export const EMPTY_EDITOR: EditorState = { drafts: [] };

export function editorReducer(state: EditorState, event: EditorEvent): EditorState {
  const { file, conflict, drafts } = state;
  switch (event.type) {
    case "opened":
      return { file: event.file, drafts: draftsWithOpenFile(state) };
    case "refreshed":
      return file && (file.dirty || file.path !== event.file.path) ? state : { file: event.file, drafts };
    case "discarded":
      return file?.path === event.file.path && file.text === event.text ? { file: event.file, drafts } : state;
    case "typed":
      return file ? { ...state, file: { ...file, text: event.text, dirty: true } } : state;
    case "saved":
      return stateAfterSave(state, event.sent, event.hash);
    case "conflicted":
      return file?.path === event.path ? { ...state, conflict: event.conflict } : state;
    case "reloaded":
      if (!file || !conflict) return state;
      return {
        file: { path: file.path, text: conflict.current, hash: conflict.currentHash, dirty: false },
        drafts: draftsWithOpenFile(state),
      };
    case "deleted":
      return file?.path === event.path ? { drafts } : state;
    case "draftOpened": {
      const { path, text, hash = UNKNOWN_HASH } = event.draft;
      return { file: { path, text, hash, dirty: true }, drafts: withoutDraft(draftsWithOpenFile(state), event.draft) };
    }
    case "draftDismissed":
      return { ...state, drafts: drafts.filter((draft) => draft !== event.draft) };
  }
}

function draftsWithOpenFile({ file, drafts }: EditorState): readonly Draft[] {
  if (!file?.dirty) return drafts;
  return [...withoutDraft(drafts, file), { path: file.path, text: file.text, hash: file.hash }];
}

/** The state after `sent` was saved. During the save, the user may have typed more or opened another file. */
function stateAfterSave(state: EditorState, sent: MemoryText, hash: string): EditorState {
  const { file, drafts } = state;
  const otherDrafts = withoutDraft(drafts, sent);
  if (file?.path !== sent.path) return { ...state, drafts: otherDrafts };
  return { file: { ...file, hash, dirty: file.text !== sent.text }, drafts: otherDrafts };
}

function withoutDraft(drafts: readonly Draft[], { path, text }: MemoryText): readonly Draft[] {
  return drafts.filter((draft) => draft.path !== path || draft.text !== text);
}
