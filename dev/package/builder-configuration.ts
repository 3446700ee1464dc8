import { SUPPORTED_LANGUAGES } from '../../shared/contracts/languages.ts';
import { product } from '../../shared/product.ts';
import { type ReleaseSettings, releaseFolder } from './release-settings.ts';

type Places = {
  /** The application, built for these packages alone. */
  build: string;
  /** Gets a folder for each system, as the update server has them. */
  packages: string;
  /** An Electron from this folder in place of the one that is fetched. */
  electron?: string | undefined;
  /** Whether the application is signed with a certificate of its maker. */
  isCertified?: boolean;
};

const entitlements = 'build/certified.entitlements.plist';
const program = product.name.toLowerCase();

/** What electron-builder has to know; its documentation describes each entry. */
export function builderConfiguration(
  settings: ReleaseSettings,
  { build, packages, electron, isCertified }: Places,
) {
  const { vostrelUpdate } = settings;
  return {
    appId: product.bundleId,
    productName: product.name,
    // A Linux desktop finds the icon of a window by this name.
    extraMetadata: { ...settings, desktopName: `${program}.desktop` },
    directories: { output: `${packages}/\${os}` },
    artifactName: `\${productName}-\${version}-\${arch}.\${ext}`,
    electronDist: electron,
    electronLanguages: SUPPORTED_LANGUAGES,
    npmRebuild: false,

    files: [
      'package.json',
      { from: build, to: 'dist', filter: ['{main,bridge,renderer}/**', '!**/{.vite/**,licenses.md}'] },
      // Pages for people who debug tests.
      '!node_modules/playwright-core/lib/vite',
    ],
    // The helper programs, what they share with the main program, and the driver of their browser.
    asarUnpack: [`${build}/main/!(index).mjs`, 'node_modules/playwright-core'],
    extraResources: [
      { from: 'build/icons', to: 'icons', filter: '*.png' },
      // Whoever wrote what is bundled wants to be named in every copy.
      { from: build, to: 'licenses', filter: '*/licenses.md' },
    ],
    icon: 'build/icons/icon.png',

    electronFuses: {
      // Helper programs run on the application's own executable.
      runAsNode: true,
      // Pages load their scripts from files.
      grantFileProtocolExtraPrivileges: true,
      enableNodeOptionsEnvironmentVariable: false,
      enableNodeCliInspectArguments: false,
      enableEmbeddedAsarIntegrityValidation: true,
      onlyLoadAppFromAsar: true,
      // Changing fuses breaks the signature that Electron comes with, and Apple's own processors run nothing without one.
      resetAdHocDarwinSignature: process.platform === 'darwin' && !isCertified,
    },

    publish: vostrelUpdate ? { provider: 'generic', url: `${releaseFolder(vostrelUpdate)}/\${os}` } : null,
    mac: {
      category: 'public.app-category.developer-tools',
      target: ['dmg', 'zip'].map((target) => ({ target, arch: ['arm64', 'x64'] })),
      // macOS may keep an application that doesn't say why away from sites and phones in the local network, unasked.
      extendInfo: {
        NSLocalNetworkUsageDescription: `${product.name} tests sites and phones in your local network.`,
      },
      // Those that are usual also let other programs load their code into the application. Without a certificate it
      // would not start without them.
      ...(isCertified && { entitlements, entitlementsInherit: entitlements }),
      // Its releases have a signed description of their own.
      publish: null,
    },
    win: { target: [{ target: 'nsis', arch: 'x64' }] },
    linux: {
      category: 'Development',
      executableName: program,
      syncDesktopName: true,
      // Desktops look for no drawing as large as the PNG.
      icon: 'build/icons/icon.svg',
      target: ['AppImage', 'deb'].map((target) => ({ target, arch: 'x64' })),
    },
    appImage: {
      // An update would rename a file that is named after its version, and lose every shortcut to it.
      artifactName: `\${productName}-\${arch}.\${ext}`,
      // By default its menu entry turns Chromium's sandbox off.
      executableArgs: [],
    },
    // Starts also where no FUSE 2 is installed, as on most current systems.
    toolsets: { appimage: '1.0.3' },
  };
}
