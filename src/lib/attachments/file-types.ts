import { isText } from "@shared/values/is-text";

/** MIME types of the documents that can be uploaded, by extension. Other text files are uploaded as plain text. */
const DOCUMENT_MIME_TYPES = {
  txt: "text/plain",
  md: "text/markdown",
  markdown: "text/markdown",
  csv: "text/csv",
  tsv: "text/tab-separated-values",
  json: "application/json",
  pdf: "application/pdf",
  rtf: "application/rtf",
  doc: "application/msword",
  docx: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
  xls: "application/vnd.ms-excel",
  xlsx: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
  ppt: "application/vnd.ms-powerpoint",
  pptx: "application/vnd.openxmlformats-officedocument.presentationml.presentation",
  odt: "application/vnd.oasis.opendocument.text",
  ods: "application/vnd.oasis.opendocument.spreadsheet",
  odp: "application/vnd.oasis.opendocument.presentation",
  zip: "application/zip",
};

const AUDIO_MIME_TYPES = {
  opus: "audio/opus",
  ogg: "audio/ogg",
  mp3: "audio/mpeg",
  m4a: "audio/mp4",
  aac: "audio/aac",
  wav: "audio/wav",
  flac: "audio/flac",
  webm: "audio/webm",
};

const VIDEO_MIME_TYPES = {
  mp4: "video/mp4",
  m4v: "video/mp4",
  mov: "video/quicktime",
  mkv: "video/x-matroska",
  avi: "video/x-msvideo",
  wmv: "video/x-ms-wmv",
};

/** Aliases that operating systems use for the audio types above. */
const OTHER_RECORDING_TYPES = ["audio/x-m4a", "audio/x-wav", "audio/wave", "audio/x-flac"];

const isDocumentType = isOneOf(Object.values(DOCUMENT_MIME_TYPES));

/**
 * The supported file types by category. The order matters, because some extensions are used for both audio and video.
 */
const KINDS = [
  { byExtension: new Map(Object.entries(DOCUMENT_MIME_TYPES)), isType: isDocumentType },
  {
    byExtension: new Map(Object.entries(AUDIO_MIME_TYPES)),
    isType: isOneOf([...Object.values(AUDIO_MIME_TYPES), ...OTHER_RECORDING_TYPES]),
  },
  { byExtension: new Map(Object.entries(VIDEO_MIME_TYPES)), isType: (type: string) => type.startsWith("video/") },
];

/** How many of a file's first bytes are read to decide whether it is text. */
const TEXT_SAMPLE = 64 * 1024;

/** The MIME type to upload a file with; undefined if the file is not supported. */
export async function uploadType(file: File): Promise<string | undefined> {
  const type = baseType(file.type);
  const extension = file.name.slice(file.name.lastIndexOf(".") + 1).toLowerCase();
  // Any other text file is uploaded as plain text. Do not rely on its reported type: browsers report TypeScript files
  // as video, and no type for most source files.
  const hasKnownName = KINDS.some(({ byExtension }) => byExtension.has(extension));
  if (!hasKnownName && !isDocumentType(type) && (await beginsWithText(file))) return "text/plain";
  if (KINDS.some(({ isType }) => isType(type))) return type;
  return KINDS.map(({ byExtension }) => byExtension.get(extension)).find(Boolean);
}

async function beginsWithText(file: File): Promise<boolean> {
  return isText(new Uint8Array(await file.slice(0, TEXT_SAMPLE).arrayBuffer()));
}

/** Removes the parameters from a MIME type. */
export function baseType(type: string): string {
  return (type.split(";")[0] ?? "").trim().toLowerCase();
}

function isOneOf(types: readonly string[]): (type: string) => boolean {
  return (type) => types.includes(type);
}
