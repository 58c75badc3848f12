/** Notices of the operating system. Where they are missing, forbidden or fail, the work goes on without them. */
export const noticePermission = (): NotificationPermission | "missing" =>
  typeof Notification === "function" ? Notification.permission : "missing";

/** Asks the person once; whoever has answered is not asked again. */
export async function askNoticePermission(): Promise<void> {
  if (noticePermission() !== "default") return;
  try {
    await Notification.requestPermission();
  } catch {
    // Undecided, as before.
  }
}

/**
 * A newer notice takes the place of the one with the same tag. Without `renotify` it would do so in silence, for as long as
 * the older one still stands in the computer's list of notices.
 */
export function raiseNotice(title: string, body: string, tag: string, onOpen?: () => void): void {
  if (noticePermission() !== "granted") return;
  const options: NotificationOptions & { renotify: boolean } = { body, tag, renotify: true };
  try {
    const notice = new Notification(title, options);
    notice.onclick = () => {
      window.focus();
      onOpen?.();
    };
  } catch {
    // The bell and the toasts tell it all the same.
  }
}
