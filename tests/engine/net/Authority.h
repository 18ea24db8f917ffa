/*
 * Makes a self-signed certificate and its key for one host name with OpenSSL, for the TLS servers
 * of tests. The constructor does all the work: it makes a key pair, fills in and signs the
 * certificate, writes both through Pem into strings and frees the OpenSSL objects, so that only
 * text remains.
 */
#pragma once

#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <string>

/// A certificate that vouches for itself, made anew for each test run, and its key, as PEM.
struct Authority {
  std::string certificate;
  std::string key;

  explicit Authority(const char* host) {
    EVP_PKEY* pair = EVP_EC_gen("P-256");
    X509* x509 = X509_new();
    // Versions count from zero, so 2 means X.509 v3, which the extensions below need.
    X509_set_version(x509, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
    X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x509), 3600);
    X509_set_pubkey(x509, pair);
    X509_NAME* name = X509_get_subject_name(x509);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>(host), -1, -1, 0);
    X509_set_issuer_name(x509, name);
    const std::string names = std::string("DNS:") + host;
    for (const auto& [id, value] : {std::pair(NID_basic_constraints, "critical,CA:TRUE"),
                                    std::pair(NID_subject_alt_name, names.c_str())}) {
      X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, id, value);
      X509_add_ext(x509, extension, -1);
      X509_EXTENSION_free(extension);
    }
    // The signature covers the names, dates and extensions, so it has to come after them.
    X509_sign(x509, pair, EVP_sha256());

    certificate = Pem([&](BIO* out) { PEM_write_bio_X509(out, x509); });
    key = Pem([&](BIO* out) {
      PEM_write_bio_PrivateKey(out, pair, nullptr, nullptr, 0, nullptr, nullptr);
    });
    X509_free(x509);
    EVP_PKEY_free(pair);
  }

 private:
  template <class Write>
  static std::string Pem(Write write) {
    BIO* memory = BIO_new(BIO_s_mem());
    write(memory);
    char* data = nullptr;
    // The pointer leads into the BIO's own memory, so the text is copied before BIO_free.
    const long size = BIO_get_mem_data(memory, &data);
    std::string text(data, size);
    BIO_free(memory);
    return text;
  }
};
