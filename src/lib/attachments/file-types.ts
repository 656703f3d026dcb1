/** The files that a message can carry as such, by their extensions. */
const DOCUMENTS = {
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

const RECORDINGS = {
  opus: "audio/opus",
  ogg: "audio/ogg",
  mp3: "audio/mpeg",
  m4a: "audio/mp4",
  aac: "audio/aac",
  wav: "audio/wav",
  flac: "audio/flac",
  webm: "audio/webm",
};

const VIDEOS = {
  mp4: "video/mp4",
  m4v: "video/mp4",
  mov: "video/quicktime",
  mkv: "video/x-matroska",
  avi: "video/x-msvideo",
  wmv: "video/x-ms-wmv",
};

/** What systems call the same recordings. */
const OTHER_RECORDING_TYPES = ["audio/x-m4a", "audio/x-wav", "audio/wave", "audio/x-flac"];

/** In the order in which they are looked through: some extensions are both a recording's and a video's. */
const KINDS = [
  { byExtension: new Map(Object.entries(DOCUMENTS)), isType: isOneOf(Object.values(DOCUMENTS)) },
  {
    byExtension: new Map(Object.entries(RECORDINGS)),
    isType: isOneOf([...Object.values(RECORDINGS), ...OTHER_RECORDING_TYPES]),
  },
  { byExtension: new Map(Object.entries(VIDEOS)), isType: (type: string) => type.startsWith("video/") },
];

/** The type under which a file can be uploaded; none when it cannot. */
export function uploadType(file: File): string | undefined {
  const type = baseType(file.type);
  const extension = file.name.slice(file.name.lastIndexOf(".") + 1).toLowerCase();
  if (KINDS.some(({ isType }) => isType(type))) return type;
  return KINDS.map(({ byExtension }) => byExtension.get(extension)).find(Boolean);
}

/** A type without what follows a ";". */
export function baseType(type: string): string {
  return (type.split(";")[0] ?? "").trim().toLowerCase();
}

function isOneOf(types: readonly string[]): (type: string) => boolean {
  return (type) => types.includes(type);
}
