import type { Page } from "playwright-core";

/** Drops a film of a second on a place, which is so many megabytes larger than it has to be. */
export const dropFilm = (page: Page, place: string, megabytes = 0) =>
  page.evaluate(
    async ([selector, size]) => {
      const canvas = Object.assign(document.createElement("canvas"), { width: 640, height: 360 });
      const brush = canvas.getContext("2d");
      const recorder = new MediaRecorder(canvas.captureStream(20), { mimeType: "video/webm" });
      const filmed = new Promise<Blob>((done) => {
        recorder.ondataavailable = ({ data }) => done(data);
      });
      recorder.start();
      for (let at = 0; at < 20; at++) {
        if (brush) brush.fillStyle = `hsl(${at * 18} 60% 50%)`;
        brush?.fillRect(0, 0, 640, 360);
        await new Promise((next) => setTimeout(next, 50));
      }
      recorder.stop();
      const dataTransfer = new DataTransfer();
      const film = [await filmed, new Uint8Array(size * 1_048_576)];
      dataTransfer.items.add(new File(film, "본편.webm", { type: "video/webm" }));
      const drop = new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true });
      document.querySelector(selector)?.dispatchEvent(drop);
    },
    [place, megabytes] as const,
  );
