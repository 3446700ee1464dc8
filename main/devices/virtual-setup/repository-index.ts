import { SetupFailure } from './setup-failure.ts';

export type ToolsArchive = {
  /** Relative to the index. */
  url: string;
  /** SHA-1, hexadecimal. */
  hash: string;
  size: number;
  license: string;
};

type Machine = { platform: NodeJS.Platform; architecture: string };

const mostBytes = 256 * 1024 * 1024;

/** Finds the Android SDK's command-line tools for this machine in the index of their repository. */
export function pickCmdlineToolsArchive(index: string, { architecture, platform }: Machine): ToolsArchive {
  const hostOs = platform === 'darwin' ? 'macosx' : 'linux';
  const hostArch = architecture === 'arm64' ? 'aarch64' : 'x64';
  const tools = readXmlTag(index, 'remotePackage', 'path="cmdline-tools;latest"');
  const archive = tools
    .split('</archive>')
    .find(
      (text) =>
        readXmlTag(text, 'host-os') === hostOs && ['', hostArch].includes(readXmlTag(text, 'host-arch')),
    );
  const url = readXmlTag(archive ?? '', 'url');
  const hash = readXmlTag(archive ?? '', 'checksum');
  const size = Number(readXmlTag(archive ?? '', 'size'));
  const license = unescapeXml(readXmlTag(index, 'license', 'id="android-sdk-license"'));
  const isValid =
    /^commandlinetools-[a-z0-9_-]+\.zip$/.test(url) &&
    /^[0-9a-f]{40}$/.test(hash) &&
    Number.isInteger(size) &&
    size > 0 &&
    size < mostBytes &&
    license !== '';
  if (!isValid) throw new SetupFailure('TOOLS_UNAVAILABLE');
  return { url, hash, size, license };
}

/** The inner text of the first element with this tag and, if given, this first attribute; '' when there is none. */
export function readXmlTag(text: string, tag: string, attribute?: string): string {
  const start = new RegExp(`<${tag}${attribute ? ` ${attribute}` : ''}(\\s[^>]*)?>`).exec(text);
  if (!start) return '';
  const from = start.index + start[0].length;
  const to = text.indexOf(`</${tag}>`, from);
  return to < 0 ? '' : text.slice(from, to).trim();
}

export function unescapeXml(text: string): string {
  return text
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replaceAll('&apos;', "'")
    .replaceAll('&amp;', '&');
}
