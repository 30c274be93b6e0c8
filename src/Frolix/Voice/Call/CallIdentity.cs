using System.Security.Cryptography;
using Org.BouncyCastle.Crypto;
using Org.BouncyCastle.Security;
using Org.BouncyCastle.Tls;
using Org.BouncyCastle.Tls.Crypto;
using Org.BouncyCastle.Tls.Crypto.Impl.BC;
using CertificateRequest = Org.BouncyCastle.Tls.CertificateRequest;
using HashAlgorithm = Org.BouncyCastle.Tls.HashAlgorithm;
using SystemRequest = System.Security.Cryptography.X509Certificates.CertificateRequest;

namespace Frolix.Voice;

/// <summary>
/// The certificate of a caller, for one call only. The callers send each other the fingerprints through the server.
/// Each of them must then prove the announced certificate.
/// </summary>
sealed class CallIdentity
{
    const int ResendAfter = 300, GiveUpAfter = 10_000;

    static readonly int[] CipherSuites = [CipherSuite.TLS_ECDHE_ECDSA_WITH_AES_128_GCM_SHA256];

    readonly BcTlsCrypto crypto = new(new SecureRandom());
    readonly Certificate chain;
    readonly AsymmetricKeyParameter key;

    public CallIdentity(DateTimeOffset now)
    {
        using var pair = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        using var certificate = new SystemRequest("CN=call", pair, HashAlgorithmName.SHA256)
            .CreateSelfSigned(now.AddDays(-1), now.AddDays(30));
        key = PrivateKeyFactory.CreateKey(pair.ExportPkcs8PrivateKey());
        chain = new([new BcTlsCertificate(crypto, certificate.RawData)]);
        Fingerprint = Convert.ToHexString(SHA256.HashData(certificate.RawData));
    }

    public string Fingerprint { get; }

    /// <summary>Opens an encrypted connection. Waits until both sides have proved their certificates.</summary>
    /// <exception cref="IOException">
    /// The connection failed. A <see cref="TlsFatalAlert"/> if the other caller has another certificate.
    /// </exception>
    public DtlsTransport Connect(DatagramTransport transport, bool isClient, byte[] fingerprint) => isClient
        ? new DtlsClientProtocol().Connect(new Client(this, fingerprint), transport)
        : new DtlsServerProtocol().Accept(new Server(this, fingerprint), transport);

    BcDefaultTlsCredentialedSigner CreateSigner(TlsContext context) => new(
        new TlsCryptoParameters(context), crypto, key, chain,
        SignatureAndHashAlgorithm.GetInstance(HashAlgorithm.sha256, SignatureAlgorithm.ecdsa));

    static void Check(Certificate? certificate, byte[] fingerprint)
    {
        if (certificate is not { IsEmpty: false })
            throw new TlsFatalAlert(AlertDescription.certificate_required);
        if (!CryptographicOperations.FixedTimeEquals(SHA256.HashData(certificate.GetCertificateAt(0).GetEncoded()), fingerprint))
            throw new TlsFatalAlert(AlertDescription.bad_certificate);
    }

    sealed class Client(CallIdentity me, byte[] fingerprint) : DefaultTlsClient(me.crypto), TlsAuthentication
    {
        protected override ProtocolVersion[] GetSupportedVersions() => ProtocolVersion.DTLSv12.Only();

        protected override int[] GetSupportedCipherSuites() => CipherSuites;

        public override int GetHandshakeResendTimeMillis() => ResendAfter;

        public override int GetHandshakeTimeoutMillis() => GiveUpAfter;

        public override TlsAuthentication GetAuthentication() => this;

        public void NotifyServerCertificate(TlsServerCertificate shown) => Check(shown.Certificate, fingerprint);

        public TlsCredentials GetClientCredentials(CertificateRequest request) => me.CreateSigner(m_context);
    }

    sealed class Server(CallIdentity me, byte[] fingerprint) : DefaultTlsServer(me.crypto)
    {
        protected override ProtocolVersion[] GetSupportedVersions() => ProtocolVersion.DTLSv12.Only();

        protected override int[] GetSupportedCipherSuites() => CipherSuites;

        public override int GetHandshakeResendTimeMillis() => ResendAfter;

        public override int GetHandshakeTimeoutMillis() => GiveUpAfter;

        protected override TlsCredentialedSigner GetECDsaSignerCredentials() => me.CreateSigner(m_context);

        public override CertificateRequest GetCertificateRequest() => new(
            [ClientCertificateType.ecdsa_sign],
            [SignatureAndHashAlgorithm.GetInstance(HashAlgorithm.sha256, SignatureAlgorithm.ecdsa)], null);

        public override void NotifyClientCertificate(Certificate shown) => Check(shown, fingerprint);
    }
}
