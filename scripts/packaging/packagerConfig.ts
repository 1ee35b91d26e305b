import { copyFileSync, existsSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { AfterPackContext, Configuration } from "electron-builder";

/** Where the packages and what only they need are made; all of it can be made again. */
export const packagingFolders = {
  /** Icons and licence texts */
  resources: "build/packaging",
  packages: "build/packages",
};

/** What the packager needs to make Lumora's packages for macOS and Windows. */
export const packagerConfig: Configuration = {
  appId: "com.kestrin",
  productName: "Lumora",
  copyright: "Vendral Software",
  directories: { buildResources: packagingFolders.resources, output: packagingFolders.packages },
  files: [
    "build/client/**",
    "build/host/**",
    // The pages' scripts of the desktop that runs in a browser
    "!build/host/pages{,/**}",
    // The same code four times; Node reads the one in "cjs".
    "!node_modules/pdf-lib/{dist,es,src,ts3.4}{,/**}",
  ],
  // No dependency has native code.
  npmRebuild: false,
  extraResources: [{ from: `${packagingFolders.resources}/licences`, to: "licences" }],
  fileAssociations: [
    {
      ext: ["lumo", "krn"],
      name: "Lumora project",
      description: "Lumora project",
      role: "Editor",
      icon: "document",
    },
  ],
  electronFuses: {
    runAsNode: false,
    enableNodeOptionsEnvironmentVariable: false,
    enableNodeCliInspectArguments: false,
    enableEmbeddedAsarIntegrityValidation: true,
    onlyLoadAppFromAsar: true,
    // Page, worker and guide are loaded by file addresses.
    grantFileProtocolExtraPrivileges: true,
    // The program keeps no cookies, and macOS would ask its user for the keychain.
    enableCookieEncryption: false,
    // Changed fuses spoil the signature that Electron comes with, and Macs with Apple's own
    // processors start nothing without one. A certificate signs over it later.
    resetAdHocDarwinSignature: true,
  },
  mac: {
    target: [
      { target: "zip", arch: "universal" },
      { target: "dmg", arch: "universal" },
    ],
    category: "public.app-category.graphics-design",
    hardenedRuntime: true,
    icon: "icon.icns",
  },
  dmg: { artifactName: "Lumora.dmg", writeUpdateInfo: false },
  win: {
    target: [
      { target: "nsis", arch: ["x64", "arm64"] },
      { target: "portable", arch: ["x64", "arm64"] },
    ],
    icon: "icon.ico",
  },
  nsis: {
    // biome-ignore lint/suspicious/noTemplateCurlyInString: the packager fills them in
    artifactName: "Lumora-Setup-${version}-${arch}.${ext}",
    oneClick: false,
    perMachine: false,
    buildUniversalInstaller: false,
    differentialPackage: false,
  },
  portable: {
    // biome-ignore lint/suspicious/noTemplateCurlyInString: the packager fills them in
    artifactName: "Lumora-Portable-${version}-${arch}.${ext}",
    buildUniversalInstaller: false,
  },
  // Only with such a setting is the description written that an update feed needs. The feed itself
  // is named by the update service, anew for every check.
  publish: { provider: "generic", url: "https://feed.lumora.invalid" },
  afterExtract: keepElectronLicences,
  afterPack: removeFeedAddress,
};

/**
 * On macOS the texts for Electron's own parts come beside the program, where nobody would ever get
 * them. Both halves of a universal program must hold the same file, so the first one counts.
 */
function keepElectronLicences({ appOutDir, electronPlatformName }: AfterPackContext): void {
  if (electronPlatformName !== "darwin") return;
  const name = "LICENSES.chromium.html";
  const kept = join(packagingFolders.resources, "licences", name);
  if (!existsSync(kept)) copyFileSync(join(appOutDir, name), kept);
}

/** The packager writes the address above into the program, which must know of none. */
function removeFeedAddress({ packager, appOutDir }: AfterPackContext): void {
  rmSync(join(packager.getResourcesDir(appOutDir), "app-update.yml"), { force: true });
}
