const QUALITY = 0.82;

interface Shape {
  /** Only the middle of the picture, exactly `width` wide and high. */
  square?: boolean;
}

/**
 * A chosen picture, small enough to live in a record: JPEG as a data address, at most `width` pixels wide. Null
 * for a file that holds no picture this browser can show.
 */
export async function pictureFrom(file: Blob, width: number, { square }: Shape = {}): Promise<string | null> {
  const address = URL.createObjectURL(file);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    // A drawing may come without a size of its own.
    const [wide, high] = [image.naturalWidth || width, image.naturalHeight || width];
    const [cutWide, cutHigh] = square ? Array(2).fill(Math.min(wide, high)) : [wide, high];
    const scale = square ? width / cutWide : Math.min(1, width / cutWide);
    const canvas = document.createElement("canvas");
    canvas.width = Math.max(1, Math.round(cutWide * scale));
    canvas.height = Math.max(1, Math.round(cutHigh * scale));
    const brush = canvas.getContext("2d");
    if (!brush) return null;
    brush.imageSmoothingQuality = "high";
    // JPEG knows no transparency, and would turn it black.
    brush.fillStyle = "#fff";
    brush.fillRect(0, 0, canvas.width, canvas.height);
    brush.drawImage(
      image,
      (wide - cutWide) / 2,
      (high - cutHigh) / 2,
      cutWide,
      cutHigh,
      0,
      0,
      canvas.width,
      canvas.height,
    );
    return canvas.toDataURL("image/jpeg", QUALITY);
  } catch {
    return null;
  } finally {
    URL.revokeObjectURL(address);
  }
}
