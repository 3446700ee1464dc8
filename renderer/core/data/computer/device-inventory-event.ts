const eventName = 'vostrel-device-inventory-changed';

/** Says that other devices may be connected now; whoever lists them looks again. */
export function announceDeviceInventoryChange(): void {
  window.dispatchEvent(new Event(eventName));
}

export function onDeviceInventoryChange(listener: () => void): () => void {
  window.addEventListener(eventName, listener);
  return () => window.removeEventListener(eventName, listener);
}
