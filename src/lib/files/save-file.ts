/** Saves bytes as a download of the person's. The name is taken as it is: see `downloadFileName`. */
export function saveFile(file: Blob, name: string): void {
  const address = URL.createObjectURL(file);
  saveFromAddress(address, name);
  setTimeout(() => URL.revokeObjectURL(address), 1000);
}

/** Saves what the page holds at an object URL or a data URL. */
export function saveFromAddress(address: string, name: string): void {
  const link = document.createElement("a");
  link.href = address;
  link.download = name;
  link.click();
}
