import { cpSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { PROTOCOL } from "../../apps/desktop-shell/links";
import { PRODUCT } from "../../apps/desktop-shell/settings";
import { makeExecutable } from "./executable";
import { windowsIcon } from "./icons";
import type { Packing } from "./packing";
import { fromToolbox, runIfThere } from "./toolbox";

/** As far as the editor of programs is used here. */
interface Editor {
  NtExecutable: {
    from(
      program: Buffer,
      options: { ignoreCert: boolean },
    ): { generate(): ArrayBuffer; newOptionalHeader: { subsystem: number } };
  };
  NtExecutableResource: {
    from(program: object): { entries: object[]; outputResource(program: object): void };
  };
  Data: { IconFile: { from(icon: Buffer): { icons: { data: object }[] } } };
  Resource: {
    IconGroupEntry: {
      fromEntries(entries: object[]): { id: number | string; lang: number | string }[];
      replaceIconsForResource(
        entries: object[],
        id: number | string,
        language: number | string,
        icons: object[],
      ): void;
    };
    VersionInfo: {
      fromEntries(entries: object[]): {
        getAllLanguagesForStringValues(): { lang: number; codepage: number }[];
        setStringValues(language: object, values: Record<string, string>): void;
        setFileVersion(version: string): void;
        setProductVersion(version: string): void;
        outputToResourceEntries(entries: object[]): void;
      }[];
    };
  };
}

/** Of the two kinds of programs, the one that opens no console. */
const WITH_WINDOWS = 2;
/** Where a program's header, found through the address at 60, says which kind it is. */
const kindAt = (program: Buffer): number => program.readUInt32LE(60) + 24 + 68;

/** Gives the program the name, version and icon that the system shows, and no console. */
function dressProgram(program: Buffer, icon: Buffer, version: string): Buffer {
  const { NtExecutable, NtExecutableResource, Data, Resource } = fromToolbox("resedit") as Editor;
  const opened = NtExecutable.from(program, { ignoreCert: true });
  const resource = NtExecutableResource.from(opened);
  const icons = Data.IconFile.from(icon).icons.map(({ data }) => data);
  for (const { id, lang } of Resource.IconGroupEntry.fromEntries(resource.entries))
    Resource.IconGroupEntry.replaceIconsForResource(resource.entries, id, lang, icons);
  for (const info of Resource.VersionInfo.fromEntries(resource.entries)) {
    for (const language of info.getAllLanguagesForStringValues())
      info.setStringValues(language, {
        CompanyName: "KOVARIN",
        FileDescription: PRODUCT,
        InternalName: PRODUCT,
        LegalCopyright: "",
        OriginalFilename: `${PRODUCT}.exe`,
        ProductName: PRODUCT,
      });
    info.setFileVersion(`${version}.0`);
    info.setProductVersion(`${version}.0`);
    info.outputToResourceEntries(resource.entries);
  }
  resource.outputResource(opened);
  const dressed = Buffer.from(opened.generate());
  dressed.writeUInt16LE(WITH_WINDOWS, kindAt(dressed));
  return dressed;
}

/**
 * Installs for this person alone, so nobody is asked for a password. An update (`/S /RESTART`) waits until the running
 * version has ended. The new version is laid out beside the old one and takes its place in one step. The folder is
 * fixed, because it is deleted as a whole; what the person has written lies elsewhere and stays.
 */
const script = (version: string, files: string, icon: string, target: string): string => `Unicode true
!include MUI2.nsh
!include FileFunc.nsh
!define MUI_ICON "${icon}"
!define UNINSTALL "Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\${PRODUCT}"
Name "${PRODUCT}"
OutFile "${target}"
RequestExecutionLevel user
SetCompressor /SOLID lzma
VIProductVersion "${version}.0"
VIAddVersionKey ProductName "${PRODUCT}"
VIAddVersionKey FileDescription "${PRODUCT}"
VIAddVersionKey FileVersion "${version}"
VIAddVersionKey LegalCopyright ""
!define MUI_FINISHPAGE_RUN "$INSTDIR\\${PRODUCT}.exe"
!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_PAGE_FINISH
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE Korean

!macro place
  StrCpy $INSTDIR "$LOCALAPPDATA\\Programs\\${PRODUCT}"
  SetOutPath $TEMP
!macroend

; The folder gives way only when nothing runs from it any more.
!macro putAside
  RMDir /r "$INSTDIR.old"
  StrCpy $0 0
  \${While} \${FileExists} "$INSTDIR\\*.*"
    ClearErrors
    Rename $INSTDIR "$INSTDIR.old"
    \${If} \${Errors}
      IntOp $0 $0 + 1
      \${If} $0 >= 60
        MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "${PRODUCT}를 먼저 종료해 주세요." /SD IDCANCEL IDRETRY +2
        Abort
        StrCpy $0 50
      \${EndIf}
      Sleep 500
    \${EndIf}
  \${EndWhile}
!macroend

Section
  !insertmacro place
  RMDir /r "$INSTDIR.new"
  ClearErrors
  SetOutPath "$INSTDIR.new"
  File /r "${files}/*"
  WriteUninstaller "$INSTDIR.new\\uninstall.exe"
  SetOutPath $TEMP
  IfErrors 0 +3
  RMDir /r "$INSTDIR.new"
  Abort
  !insertmacro putAside
  ClearErrors
  Rename "$INSTDIR.new" $INSTDIR
  IfErrors 0 +3
  Rename "$INSTDIR.old" $INSTDIR
  Abort
  RMDir /r "$INSTDIR.old"

  SetOutPath $PROFILE
  CreateShortcut "$SMPROGRAMS\\${PRODUCT}.lnk" "$INSTDIR\\${PRODUCT}.exe"
  WriteRegStr HKCU "\${UNINSTALL}" DisplayName "${PRODUCT}"
  WriteRegStr HKCU "\${UNINSTALL}" DisplayVersion "${version}"
  WriteRegStr HKCU "\${UNINSTALL}" DisplayIcon "$INSTDIR\\${PRODUCT}.exe"
  WriteRegStr HKCU "\${UNINSTALL}" UninstallString '"$INSTDIR\\uninstall.exe"'
  WriteRegDWORD HKCU "\${UNINSTALL}" NoModify 1
  WriteRegDWORD HKCU "\${UNINSTALL}" NoRepair 1
SectionEnd

; Also after an update that failed: then the version before it opens again.
!macro restart
  \${GetParameters} $0
  ClearErrors
  \${GetOptions} $0 "/RESTART" $1
  \${IfNot} \${Errors}
    Exec '"$LOCALAPPDATA\\Programs\\${PRODUCT}\\${PRODUCT}.exe"'
  \${EndIf}
!macroend
Function .onInstSuccess
  !insertmacro restart
FunctionEnd
Function .onInstFailed
  !insertmacro restart
FunctionEnd

Section Uninstall
  !insertmacro place
  !insertmacro putAside
  RMDir /r "$INSTDIR.old"
  Delete "$SMPROGRAMS\\${PRODUCT}.lnk"
  DeleteRegKey HKCU "\${UNINSTALL}"
  DeleteRegKey HKCU "Software\\Classes\\${PROTOCOL}"
SectionEnd
`;

/** The installer, or nothing where its maker is missing. */
export async function packWindows({ resources, work, out, version }: Packing): Promise<string | undefined> {
  const folder = join(work, "windows");
  const files = join(folder, "files");
  mkdirSync(files, { recursive: true });
  cpSync(resources, join(files, "resources"), { recursive: true });
  const icon = await windowsIcon();
  const program = join(files, `${PRODUCT}.exe`);
  makeExecutable("win32-x64", program);
  // Not before: what is put into a dressed program breaks it.
  writeFileSync(program, dressProgram(readFileSync(program), icon, version));
  writeFileSync(join(folder, "icon.ico"), icon);
  const name = `kovarin-os-${version}-windows-x64.exe`;
  const steps = join(folder, "installer.nsi");
  writeFileSync(steps, `\ufeff${script(version, files, join(folder, "icon.ico"), join(out, name))}`);
  return runIfThere("makensis", ["-V2", steps]) ? name : undefined;
}
