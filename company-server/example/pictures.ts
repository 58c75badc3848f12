import { crc32, deflateSync } from "node:zlib";

const SIZE = { width: 360, height: 450 };

function chunk(type: string, body: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(type, "latin1"), body]);
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(body.length);
  check.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, check]);
}

/** A product shot without a product: a disc of light on a ground of that hue, which darkens towards the foot. */
export function pictureOf(hue: number): Buffer {
  const { width, height } = SIZE;
  const bands = 9;
  const colour = (light: number) =>
    [0, -120, 120].map((shift) =>
      Math.round(255 * light * (0.72 + 0.28 * Math.cos(((hue + shift) * Math.PI) / 180))),
    );
  // The disc's colour, then one for each band of the ground. A pixel is a place in this list.
  const palette = [colour(1), ...Array.from({ length: bands }, (_, band) => colour(0.9 - 0.035 * band))];
  const rows = Buffer.alloc((width + 1) * height);
  const radius = width * 0.3;
  for (let y = 0; y < height; y++) {
    const start = y * (width + 1) + 1;
    rows.fill(1 + Math.floor((y / height) * bands), start, start + width);
    const half = Math.round(Math.sqrt(Math.max(0, radius ** 2 - (y - height / 2) ** 2)));
    rows.fill(0, start + width / 2 - half, start + width / 2 + half);
  }
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  // Eight bits a pixel, each a place in the palette.
  head.set([8, 3], 8);
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk("IHDR", head),
    chunk("PLTE", Buffer.from(palette.flat())),
    chunk("IDAT", deflateSync(rows)),
    chunk("IEND", Buffer.alloc(0)),
  ]);
}

/** A page of Latin letters: any reader shows it without a font of ours. */
export function pdfOf(lines: readonly string[]): Buffer {
  const text = lines.map((line) => `(${line.replace(/[()\\]/g, "")}) Tj 0 -28 Td`).join("\n");
  const page = `BT /F1 18 Tf 72 760 Td\n${text}\nET`;
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
    "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>",
    `<< /Length ${page.length} >>\nstream\n${page}\nendstream`,
    "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>",
  ];
  let file = "%PDF-1.4\n";
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return place;
  });
  const table = places.map((place) => `${String(place).padStart(10, "0")} 00000 n \n`).join("");
  const start = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}`;
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`;
  return Buffer.from(file, "latin1");
}
