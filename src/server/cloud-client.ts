/*
 * Turns each thing the app asks of its server into one signed HTTP request and reads the JSON
 * answer into typed values. Apart from the base address the class keeps no state, so a method that
 * needs the account is handed its token. Private helpers decide what a failure looks like: demand
 * and remove throw an error with a text for the driver, attempt hands back ok false with such a
 * text, and ask gives undefined. The small readers at the end pick the fields out of the answer,
 * and where demand's reader returns undefined the call fails as if it had been refused.
 */
import {toDriverFriendlyErrorVi} from '../base/error-texts';
import {boolean, finite, flag, isRecord, listOf, or, rawText, settings, text, within} from '../base/guards';
import {DEFAULT_DISPATCH_BASE_URL, trimAddress} from '../base/server-address';
import type {NearbyRoadgraphZone, RoadgraphEvaluation} from '../core/geo/nearby-zones';
import {nameReport} from '../core/traffic/zone-kinds';
import {
  type CloudBlockedSender,
  type CloudGroupSetting,
  type CommunityAlertReport,
  type CommunityReportResult,
  type RemoteAppConfig,
  readBlockedSender,
  readBlockedSenders,
  readGroupSettings,
  type VoiceTranscript,
  type ZoneVote,
  type ZoneVoteResult,
} from './cloud-records';
import type {ServerRequest} from './request-signature';
import {encodeUrlPart, makeRequest, readJson, sendRequest} from './send-request';
import {formatFriendlyServerError} from './server-errors';

/** The driver's account, as the server sends it. The store checks it when it is saved. */
export interface CloudUser {
  id: string;
  phone: string;
  displayName: string;
  activeDeviceId: string;
  sessionVersion: number;
}

export interface CloudSession {
  token: string;
  user: CloudUser;
  /** The account was in use on another phone, which is signed out now. */
  kickedPreviousDevice: boolean;
}

export interface SessionCheckResult {
  /** True until the server says otherwise. */
  valid: boolean;
  /** Ended by a login on another phone. */
  revoked: boolean;
  /**
   * False when no answer came at all; valid stays true then, so the driver keeps his session while
   * offline.
   */
  reachable: boolean;
  /**
   * Set only when the request succeeded and the answer held a user record, whose fields are still
   * unchecked.
   */
  user?: CloudUser;
}

interface LoginForm {
  phone: string;
  password: string;
  deviceId: string;
}

/**
 * Here ok speaks for the HTTP request, while the server's own verdict is data.ok inside the body.
 * A request can succeed with a body that says otherwise, so the two are checked separately.
 */
interface CloudJsonResponse {
  ok: boolean;
  status: number;
  /** Empty where the answer is no record. */
  data: Record<string, unknown>;
}

/** The app's own server, but for its roads and its exchange. What the driver starts fails with a text for him. */
export class CloudClient {
  static readonly DEFAULT_TIMEOUT_MS = 15_000;
  /**
   * Twice the usual time, because transcribeVoiceNote sends a whole recording and waits for it to
   * be turned into words.
   */
  static readonly STT_TIMEOUT_MS = 30_000;

  constructor(readonly baseUrl = DEFAULT_DISPATCH_BASE_URL) {}

  url(path: string): string {
    // The path has to begin with a slash, as it is joined straight to the trimmed base address.
    return trimAddress(this.baseUrl) + path;
  }

  /** The body is left unread. */
  fetchWithTimeout(
    address: string,
    request: ServerRequest,
    timeoutMs = CloudClient.DEFAULT_TIMEOUT_MS,
  ): Promise<Response> {
    // The reader hands the Response back as it is, which is enough for remove and sendCrashLog:
    // one needs only its ok, the other nothing.
    return sendRequest(address, request, {timeoutMs, signed: true, read: response => response});
  }

  /**
   * Rejects when the request itself fails, but an error status resolves with ok false. A body that
   * is a list, a bare value or null becomes an empty record, so callers can take fields out of
   * data without testing it first.
   */
  async fetchJsonWithTimeout(
    address: string,
    request: ServerRequest,
    timeoutMs = CloudClient.DEFAULT_TIMEOUT_MS,
  ): Promise<CloudJsonResponse> {
    const {ok, status, data} = await sendRequest(address, request, {timeoutMs, signed: true, read: readJson});
    return {ok, status, data: isRecord(data) ? data : {}};
  }

  register(form: LoginForm & {displayName: string}): Promise<CloudSession> {
    const fallback = 'Không thể đăng ký lúc này, vui lòng kiểm tra thông tin và thử lại.';
    // readSession decides whether the answer is a usable session; without a token and a user the
    // promise rejects, even after a successful status.
    return this.demand('/api/auth/register', makeRequest('POST', {body: form}), fallback, readSession);
  }

  login(form: LoginForm): Promise<CloudSession> {
    const fallback = 'Đăng nhập chưa thành công, vui lòng kiểm tra lại số điện thoại hoặc mật khẩu.';
    return this.demand('/api/auth/login', makeRequest('POST', {body: form}), fallback, readSession);
  }

  /** An unreachable server signs nobody out. */
  async checkSession(token: string): Promise<SessionCheckResult> {
    // Through ask and not demand, since a failed request must become an answer here and not an
    // exception.
    const answer = await this.ask('/api/auth/me', makeRequest('GET', {token}));
    if (!answer) return {valid: true, revoked: false, reachable: false};
    const {ok, status, data} = answer;
    // May be false or undefined, and spreading either into the result below adds no user field.
    const user = ok && asSent<CloudUser>(data.user);
    // Only 401 counts as the session being ended; other error statuses say nothing about the
    // login.
    const revoked = status === 401;
    // A 503 gives valid true and revoked false, so trouble on the server does not log the driver
    // out. A 401 gives valid false and revoked true. A 200 whose body lacks a truthy ok gives
    // valid false but revoked false.
    return {valid: ok ? Boolean(data.ok) : !revoked, revoked, reachable: true, ...(user && {user})};
  }

  uploadSettings(token: string, backup: object): Promise<{version: number; updatedAtMs: number}> {
    const request = makeRequest('PUT', {token, body: {settings: backup}});
    const fallback = 'Không thể lưu cài đặt lên máy chủ lúc này, vui lòng thử lại sau.';
    // Without a truthy ok the reader returns undefined and demand throws. Otherwise a missing
    // version counts as 1, and a missing time is filled in from the phone's clock.
    return this.demand('/api/sync/settings', request, fallback, ({ok, version, updatedAtMs}) =>
      ok ? {version: finite(version) ?? 1, updatedAtMs: finite(updatedAtMs) ?? Date.now()} : undefined,
    );
  }

  /** Null settings: the account has no backup yet. */
  downloadSettings(token: string): Promise<{version: number; settings: unknown}> {
    const fallback = 'Không thể tải bản sao lưu lúc này, vui lòng thử lại sau.';
    // A missing settings field turns into null inside a proper object, so an account without a
    // backup is a success for demand and not an error.
    return this.demand('/api/sync/settings', makeRequest('GET', {token}), fallback, data =>
      data.ok ? {version: finite(data.version) ?? 0, settings: data.settings ?? null} : undefined,
    );
  }

  deleteAccount(token: string): Promise<boolean> {
    // Resolves to false when the server answers with an error status, and rejects with the text
    // only when the request itself fails. Callers have to look at both.
    return this.remove('/api/auth/account', token, 'Không thể xóa tài khoản lúc này, vui lòng thử lại sau.');
  }

  async fetchNearbyTraffic(lat: number, lng: number, radiusM = 8000): Promise<NearbyRoadgraphZone[]> {
    const answer = await this.ask(`/api/traffic/nearby?${formEncode(around(lat, lng, radiusM))}`);
    // An unreachable server, a refusal and a road without zones all come back as an empty list, so
    // the caller cannot tell them apart.
    return answer?.ok && answer.data.ok === true ? readZones(answer.data.zones) : [];
  }

  /** What the server knows of the road around the car, else only the zones near it; never fails. */
  async fetchRoadgraphZones(
    lat: number,
    lng: number,
    headingDeg?: number | null,
    speedKmh?: number | null,
    radiusM = 15_000,
    kinds: readonly string[] = [],
  ): Promise<RoadgraphEvaluation> {
    // Values that are unknown become undefined and an empty list of kinds becomes an empty string;
    // formEncode drops both. A heading of 87.26 is sent as "87.3", and one of 0 as "0.0", which is
    // kept because it is a non-empty string.
    const query = formEncode({
      ...around(lat, lng, radiusM),
      heading: finite(headingDeg)?.toFixed(1),
      speedKmh: within(0)(speedKmh)?.toFixed(1),
      kinds: listOf(readText)(kinds).join(','),
    });
    const answer = await this.ask(`/api/traffic/roadgraph?${query}`);
    // An answer without a list of zones counts as no answer, even if it says ok.
    const isGood = answer?.ok && answer.data.ok === true && Array.isArray(answer.data.zones);
    // The second request starts only after the first has failed, so the two timeouts can add up to
    // 30 seconds. The fallback supplies zones alone: readEvaluation then takes both counts from
    // the length of the list and leaves road name and speed limit null.
    return readEvaluation(isGood ? answer.data : {zones: await this.fetchNearbyTraffic(lat, lng, radiusM)});
  }

  /** Never fails. */
  async transcribeVoiceNote(
    audioBase64: string,
    mimeType = 'audio/mp4',
    language = 'vi',
    {authToken, deviceId}: {authToken?: string | undefined; deviceId?: string | undefined} = {},
  ): Promise<VoiceTranscript> {
    // Groundwork for the failed results below; fields spread after it replace its values.
    const silence = {ok: false, sttAvailable: false, text: '', normalizedText: '', latencyMs: 0};
    // Blank audio is answered on the spot, without a request.
    if (!audioBase64.trim()) return {...silence, error: 'Thiếu dữ liệu âm thanh'};
    const request = makeRequest('POST', {token: authToken, deviceId, body: {audioBase64, mimeType, language}});
    const {ok, data, message} = await this.attempt('/api/stt/transcribe', request, {
      offline: 'Mạng đang yếu, không thể dịch tin thoại lúc này.',
      refused: 'Không thể chuyển tin thoại thành chữ lúc này.',
      timeoutMs: CloudClient.STT_TIMEOUT_MS,
    });
    // Read before looking at ok, because a refusal may carry a latency or model too. After a
    // failed connection data is empty and latencyMs is 0.
    const figures = readSttFigures(data);
    // On failure sttAvailable is true only if the server said so; on success, below, it is true
    // unless the server denied it.
    if (!ok) return {...silence, ...figures, sttAvailable: Boolean(data.sttAvailable), error: message};
    const words = rawText()(data.text) ?? '';
    // An empty normalized text also falls back to the plain words, which is why this is || and not
    // ??.
    const normalizedText = rawText()(data.normalizedText) || words;
    return {ok, sttAvailable: boolean(data.sttAvailable) ?? true, text: words, normalizedText, ...figures};
  }

  fetchGroupSettings(token: string): Promise<CloudGroupSetting[]> {
    const fallback = 'Không thể tải cài đặt nhóm lúc này, vui lòng thử lại sau.';
    // Only a literal true is accepted here, where the settings calls above take any truthy ok.
    return this.demand('/api/groups/settings', makeRequest('GET', {token}), fallback, ({ok, groups}) =>
      ok === true ? readGroupSettings(groups) : undefined,
    );
  }

  /** Replaces what the account holds, or only adds to it. */
  pushGroupSettings(
    token: string,
    groups: readonly CloudGroupSetting[],
    replaceAll = true,
  ): Promise<{count: number; groups: CloudGroupSetting[]}> {
    const request = makeRequest('PUT', {token, body: {groups, replaceAll}});
    const fallback = 'Không thể đồng bộ cài đặt nhóm lúc này, vui lòng thử lại sau.';
    return this.demand('/api/groups/settings', request, fallback, data => {
      // The result lists the groups the server answered with, not those that were sent. When it
      // gives no count, the number of groups read from its answer is used.
      const stored = readGroupSettings(data.groups);
      return data.ok === true ? {count: finite(data.count) ?? stored.length, groups: stored} : undefined;
    });
  }

  fetchBlockedSenders(token: string): Promise<CloudBlockedSender[]> {
    const fallback = 'Không thể tải danh sách chặn lúc này, vui lòng thử lại sau.';
    return this.demand('/api/blocks', makeRequest('GET', {token}), fallback, ({ok, blocks}) =>
      ok === true ? readBlockedSenders(blocks) : undefined,
    );
  }

  blockSenderOnCloud(
    token: string,
    {blockedZaloId, displayName, reason = '', createdAtMs}: CloudBlockedSender,
  ): Promise<CloudBlockedSender> {
    // Names the four fields one by one, so that nothing else the caller's object may carry is sent
    // along.
    const request = makeRequest('POST', {token, body: {blockedZaloId, displayName, reason, createdAtMs}});
    const fallback = 'Không thể lưu người bị chặn lên máy chủ lúc này.';
    // Returns the block as the server holds it. One that readBlockedSender cannot read makes the
    // call fail, although the status was good.
    return this.demand('/api/blocks', request, fallback, ({ok, block}) =>
      ok === true ? readBlockedSender(block) : undefined,
    );
  }

  async unblockSenderOnCloud(token: string, blockedZaloId: string): Promise<boolean> {
    const id = blockedZaloId.trim();
    // A blank id would leave the path without its last part, so no request is made.
    if (!id) return false;
    // The id becomes a part of the path, so characters such as a slash must be encoded first.
    return this.remove(`/api/blocks/${encodeUrlPart(id)}`, token, 'Không thể bỏ chặn trên máy chủ lúc này.');
  }

  /** Never fails. */
  async reportCommunityAlert(alert: CommunityAlertReport): Promise<CommunityReportResult> {
    // The token is split off so that it reaches makeRequest separately and stays out of the body,
    // which is built from the remaining report.
    const {authToken, deviceId, name, ...report} = alert;
    // A name shorter than three characters gives way to one made from the kind: "ab" is replaced,
    // "abc" is sent.
    const givenName = readText(name) ?? '';
    const body = {
      ...report,
      name: givenName.length >= 3 ? givenName : nameReport(report.kind),
      deviceId: readText(deviceId),
    };
    const {ok, data, message} = await this.attempt(
      '/api/traffic/report',
      makeRequest('POST', {token: authToken, body}),
      {
        offline: 'Không kết nối được mạng để gửi cảnh báo, vui lòng thử lại sau.',
        refused: 'Không gửi được điểm cảnh báo, vui lòng thử lại.',
      },
    );
    if (!ok) return {ok, message};
    // The zone's fields may sit under zone or directly in the answer; both shapes are read the
    // same way from here on.
    const zone = isRecord(data.zone) ? data.zone : data;
    // Tries the zone, then the answer around it, and settles for 1 when neither holds a number.
    const confirmedCount = finite(zone.confirmedCount) ?? finite(data.confirmedCount) ?? 1;
    const [deduplicated, alreadyVoted] = [Boolean(data.deduplicated), Boolean(data.alreadyVoted)];
    const thanks = describeReport(confirmedCount, deduplicated, alreadyVoted);
    // An empty or missing id leaves zoneId out of the result altogether, and alreadyVoted likewise
    // appears only when true.
    const zoneId = readText(zone.id);
    return {
      ok,
      ...(zoneId && {zoneId}),
      confirmedCount,
      deduplicated,
      ...(alreadyVoted && {alreadyVoted}),
      message: thanks,
    };
  }

  /** Whether a zone is still there; never fails. */
  async voteTrafficZone(zoneId: string, vote: ZoneVote, deviceId?: string): Promise<ZoneVoteResult> {
    const id = zoneId.trim();
    if (!id) return {ok: false, message: 'Không xác định được điểm cảnh báo để bình chọn.'};
    // Sent without a token: the device id is the only thing that tells the server who votes.
    const {ok, data, message} = await this.attempt(
      `/api/traffic/zones/${encodeUrlPart(id)}/vote`,
      makeRequest('POST', {body: {vote, deviceId: readText(deviceId)}}),
      {
        offline: 'Không kết nối được mạng để gửi phản hồi cảnh báo, vui lòng thử lại sau.',
        refused: 'Không thể gửi phản hồi cảnh báo lúc này, vui lòng thử lại sau.',
      },
    );
    if (!ok) return {ok, message};
    const counted = readVote(data);
    // Comes before the thanks, since a protected zone stays whatever the driver voted. The result
    // is still ok, because the server did answer properly.
    if (counted.protectedVerified) {
      return {ok, ...counted, message: 'Điểm cảnh báo cố định đã xác minh — không thể ẩn'};
    }
    const thanks = vote === 'confirm' ? '✓ Đã xác nhận cảnh báo vẫn còn' : '✓ Đã báo hết cảnh báo';
    return {ok, ...counted, message: thanks};
  }

  async fetchBootstrap(): Promise<RemoteAppConfig | null> {
    const answer = await this.ask('/api/config/bootstrap');
    // A boolean kill switch is enough to recognise a configuration, even where ok is missing. The
    // record is then returned whole and its other fields are unchecked.
    const isConfig = answer?.ok && (answer.data.ok === true || typeof answer.data.zaloWebKillSwitch === 'boolean');
    return isConfig ? answer.data : null;
  }

  async sendCrashLog(deviceId: string, appVersion: string, message: string, stack: string): Promise<void> {
    const request = makeRequest('POST', {body: {deviceId, appVersion, level: 'error', message, stack}});
    // Whatever goes wrong while sending is swallowed, so reporting a crash does not raise an error
    // of its own.
    await this.fetchWithTimeout(this.url('/api/logs/crash'), request).catch(() => undefined);
  }

  /** Undefined when no answer came. */
  private ask(path: string, request: ServerRequest = {}): Promise<CloudJsonResponse | undefined> {
    // An answer with an error status still comes through with ok false, so callers test for
    // undefined and for ok.
    return this.fetchJsonWithTimeout(this.url(path), request).catch(() => undefined);
  }

  /** Tells the driver why there is no good answer. */
  private async attempt(
    path: string,
    request: ServerRequest,
    {offline, refused, timeoutMs}: {offline: string; refused: string; timeoutMs?: number},
  ): Promise<{ok: boolean; data: Record<string, unknown>; message: string}> {
    try {
      // An undefined timeoutMs makes the default of 15 seconds apply.
      const {ok, status, data} = await this.fetchJsonWithTimeout(this.url(path), request, timeoutMs);
      if (ok && data.ok === true) return {ok, data, message: ''};
      // The data is passed on even with a refusal, as transcribeVoiceNote still reads figures from
      // it.
      return {ok: false, data, message: formatFriendlyServerError(status, data.error, refused)};
    } catch (error) {
      // Reached when no answer could be had, hence the offline text in place of the refused one.
      return {ok: false, data: {}, message: toDriverFriendlyErrorVi(error, offline)};
    }
  }

  /** Fails with a text for the driver, also when nothing useful can be read out of the answer. */
  private async demand<T>(
    path: string,
    request: ServerRequest,
    fallback: string,
    read: (data: Record<string, unknown>) => T | undefined,
  ): Promise<T> {
    // failWith throws again with the driver's text, so past this line there is an answer to take
    // apart.
    const {ok, status, data} = await this.fetchJsonWithTimeout(this.url(path), request).catch(failWith(fallback));
    // Only undefined means failure; a reader may return null, false or an empty list as a good
    // result.
    const result = ok ? read(data) : undefined;
    // The status may well be 200 here, when the body was not what the reader needs.
    if (result === undefined) throw new Error(formatFriendlyServerError(status, data.error, fallback));
    return result;
  }

  /**
   * Success is judged by the status alone, as the body is not read.
   */
  private async remove(path: string, token: string, fallback: string): Promise<boolean> {
    const request = makeRequest('DELETE', {token});
    const {ok} = await this.fetchWithTimeout(this.url(path), request).catch(failWith(fallback));
    return ok;
  }
}

/**
 * Builds a catch handler that always throws, so the awaited type stays that of the answer. It is
 * defined below the class but used only once a method runs, when the module has finished loading.
 */
const failWith = (fallback: string) => (error: unknown) => {
  throw new Error(toDriverFriendlyErrorVi(error, fallback, 'account'));
};

/** Taken at its word: whoever uses a field checks it. */
const asSent = <T extends object>(value: unknown): T | undefined => (isRecord(value) ? (value as T) : undefined);

/**
 * All three are needed: a truthy ok, a token and a user record. A missing one gives undefined,
 * which demand turns into an error; a missing kickedPreviousDevice merely counts as false.
 */
function readSession({ok, token, user, kickedPreviousDevice}: Record<string, unknown>): CloudSession | undefined {
  const [givenToken, givenUser] = [readText(token), asSent<CloudUser>(user)];
  if (!ok || !givenToken || !givenUser) return undefined;
  return {token: givenToken, user: givenUser, kickedPreviousDevice: Boolean(kickedPreviousDevice)};
}

const readText = text();

/**
 * Six decimals of a degree are about eleven centimetres of latitude. The values are strings
 * because formEncode takes only strings, and the radius is rounded to whole metres.
 */
const around = (lat: number, lng: number, radiusM: number) => ({
  lat: lat.toFixed(6),
  lng: lng.toFixed(6),
  radiusM: String(Math.round(radiusM)),
});

/** Without the fields that have no value. */
const formEncode = (fields: Record<string, string | undefined>) =>
  String(new URLSearchParams(Object.entries(fields).flatMap(([name, value]) => (value ? [[name, value]] : []))));

/**
 * Each entry is tested only for being a record; the fields of a zone are taken as sent.
 */
const readZones = listOf(asSent<NearbyRoadgraphZone>);

function readEvaluation(data: Record<string, unknown>): RoadgraphEvaluation {
  const zones = readZones(data.zones);
  return {
    count: finite(data.count) ?? zones.length,
    totalDatabaseCount: finite(data.totalDatabaseCount) ?? zones.length,
    currentRoadSpeedLimit: finite(data.currentRoadSpeedLimit) ?? null,
    currentRoadName: readText(data.currentRoadName) ?? null,
    zones,
  };
}

const readSttFigures = settings({latencyMs: or(finite, 0), model: rawText(), durationSec: finite});

const readVote = settings({expired: flag, protectedVerified: flag, confirmedCount: finite, dismissCount: finite});

/**
 * The order matters: an earlier vote by this driver wins over everything else, then comes a new
 * zone. A known zone with confirmedCount 3 names the three drivers, while with 1 the number is
 * left out.
 */
function describeReport(confirmedCount: number, deduplicated: boolean, alreadyVoted: boolean): string {
  if (alreadyVoted) return 'Bạn đã xác nhận điểm cảnh báo này trước đó.';
  if (!deduplicated) return 'Đã gửi điểm cảnh báo cho anh em tài xế quanh đây!';
  return confirmedCount > 1
    ? `Đã xác nhận lại điểm cảnh báo (${confirmedCount} tài xế xác nhận).`
    : 'Đã xác nhận lại điểm cảnh báo tại vị trí này.';
}
