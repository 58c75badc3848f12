import { fieldsIn } from "../../../../contracts/values";
import { device } from "../base/device";

/** An experiment of this device: documents hung on projects. Nothing of it reaches the server. */
interface DocLink {
  kind: string;
  id: string;
}

const STORE_KEY = "kvos-lab-projdocs";
const SWITCH_KEY = `${STORE_KEY}-on`;

export const projDocsOn = (): boolean => device.text(SWITCH_KEY) === "1";
export const switchProjDocs = (on: boolean): boolean => device.setText(SWITCH_KEY, on ? "1" : "0");

const stored = (): Record<string, DocLink[]> => fieldsIn(device.read(STORE_KEY));

export function projDocsOf(projectId: string): DocLink[] {
  const all = stored();
  const links = Object.hasOwn(all, projectId) ? all[projectId] : undefined;
  return Array.isArray(links) ? links : [];
}

const isSame = (a: DocLink, b: DocLink): boolean => a.kind === b.kind && a.id === b.id;

export function projDocsLink(projectId: string, links: readonly DocLink[]): void {
  if (!projectId || !links?.length) return;
  const joined = projDocsOf(projectId);
  for (const link of links) if (!joined.some((one) => isSame(one, link))) joined.push(link);
  if (!device.write(STORE_KEY, { ...stored(), [projectId]: joined }))
    console.warn("[실험] 서류 걸기 저장 실패");
}

export function projDocsUnlink(projectId: string, kind: string, id: string): void {
  const left = projDocsOf(projectId).filter((link) => !isSame(link, { kind, id }));
  device.write(STORE_KEY, { ...stored(), [projectId]: left });
}
