type IosPackageCheck =
  | { valid: true; kind: IosPackageKind }
  | { valid: false; kind?: IosPackageKind; errorCode: 'IOS_BUILD_KIND_MISMATCH'; error: string };

type IosPackageKind = 'REAL_DEVICE_IPA' | 'SIMULATOR_APP';

/** Tells by its name whether a package can be installed: simulators and devices take builds of their own. */
export function validateIosPackage(fileName: string, isSimulator: boolean): IosPackageCheck {
  const kind = kindOf(fileName.trim().toLowerCase());
  if (kind === (isSimulator ? 'SIMULATOR_APP' : 'REAL_DEVICE_IPA')) return { valid: true, kind };
  const errorCode = 'IOS_BUILD_KIND_MISMATCH';
  return kind
    ? { valid: false, kind, errorCode, error: mismatches[kind] }
    : {
        valid: false,
        errorCode,
        error: '지원되지 않는 iOS 패키지 형식입니다. .app 또는 .ipa 파일을 지정해야 합니다.',
      };
}

const mismatches = {
  REAL_DEVICE_IPA:
    'iOS 시뮬레이터에는 .ipa 패키지를 설치할 수 없습니다. 시뮬레이터용 .app 번들 빌드를 사용해야 합니다. (A24)',
  SIMULATOR_APP:
    'iOS 실기기에는 서명되지 않은 .app 번들을 직접 설치할 수 없습니다. Apple Developer 인증서 및 프로비저닝 프로파일로 서명된 .ipa 빌드가 필요합니다. (A24)',
};

function kindOf(name: string): IosPackageKind | undefined {
  if (name.endsWith('.ipa')) return 'REAL_DEVICE_IPA';
  return name.endsWith('.app') || name.includes('.app/') ? 'SIMULATOR_APP' : undefined;
}
