/** Saves a blob as a download. The caller must pass a valid file name: see `downloadFileName`. */
export function saveFile(file: Blob, name: string): void {
  // Use a generic type for plain text. Browsers would add ".txt" to a name without an extension, such as "Dockerfile".
  const isPlainText = file.type === "" || file.type.startsWith("text/plain");
  const address = URL.createObjectURL(isPlainText ? new Blob([file], { type: "application/octet-stream" }) : file);
  saveFromAddress(address, name);
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

/** Saves an object URL or data URL as a download. */
export function saveFromAddress(address: string, name: string): void {
  const link = document.createElement("a");
  link.href = address;
  link.download = name;
  document.body.append(link);
  link.click();
  link.remove();
}
